#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"

#include "app/Points.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "job/Codes.h"
#include "job/Features.h"

namespace ABLEx {
namespace {
enum NoticeT { NOTICE_QuickCode = 0, NOTICE_MeasureOrStore = 1 };

bool IsKnown(const std::vector<ODM::DbFeatureRefC>& features, const ODM::DbFeatureRefC& feature) {
  return std::find(features.begin(), features.end(), feature) != features.end();
}
std::vector<ODM::DbFeatureRefC> GetOpenFeatures() {
  const auto* all = ABL::LinesAreasManagerC::Instance();
  std::vector<ODM::DbFeatureRefC> open;
  for (unsigned i = 0; i < all->GetOpenLineCount(); ++i) open.push_back(all->GetOpenLine(i));
  for (unsigned i = 0; i < all->GetOpenAreaCount(); ++i) open.push_back(all->GetOpenArea(i));
  return open;
}
}

SurveyTabbedDialog::SurveyTabbedDialog(int appId)
    : m_pagesBuilder(std::make_unique<DisplayMaskPagesBuilder>(appId)),
      m_appId(UTLEx::ThisAppC::Id() ? int(UTLEx::ThisAppC::Id()) : appId),
      m_openBefore(GetOpenFeatures()) {}
SurveyTabbedDialog::~SurveyTabbedDialog() = default;

bool SurveyTabbedDialog::SetSurveyModel(ABL::SurveyModelC* model) {
  if (!QTN_ASSERT(model)) return false;
  m_model = model;
  m_quickCodes = std::make_unique<ABL::QuickCodeHandlerC>(model, this);
  m_quickCodes->Activate();
  return true;
}

GSV::GeospatialViewCtrlC* SurveyTabbedDialog::AddSurveyPages(std::unique_ptr<GSV::GeospatialViewCtrlC> map) {
  return AddPages(std::move(map), true, true);
}

GSV::GeospatialViewCtrlC* SurveyTabbedDialog::AddPages(std::unique_ptr<GSV::GeospatialViewCtrlC> map, bool masks,
                                                       bool codingPage) {
  if (!QTN_ASSERT(m_model)) return nullptr;
  if (map) {
    m_map = SetMapCtrl(std::move(map));
    m_onMapShown.Attach(m_map->GetShownSubject());
    m_onMapHidden.Attach(m_map->GetHiddenSubject());
  }
  if (masks && m_pagesBuilder->GetMaskDialogId(0) == -1)
    for (const int dialogId : {1, 2, 3}) m_pagesBuilder->AddDisplayMask(dialogId);
  if (codingPage) m_pagesBuilder->EnableTagstreamPage();
  if (masks || codingPage) QTN_ASSERT(m_pagesBuilder->AddPagesToDialog(this, m_model.p));
  return m_map;
}

DisplayMaskPagesBuilder& SurveyTabbedDialog::GetPagesBuilder() { return *m_pagesBuilder; }
OBS::SubjectC& SurveyTabbedDialog::GetNotifySubject() { return m_notifySubject; }

// Only the page in front codes; the map covers it without a change of page.
ABL::SkylidDlgHelperC* SurveyTabbedDialog::GetSkylidHelper() const {
  ABL::SkylidDlgHelperC* coding = m_pagesBuilder->GetSkylidHelper();
  const GUI::BaseDialogC* shown = GetShownPage();
  coding->SetPageActive(shown && m_pagesBuilder->IsCodingPage(*shown));
  return coding;
}

void SurveyTabbedDialog::OnDialogActivated() {
  GetSkylidHelper();
  if (m_quickCodes) m_quickCodes->Activate();
  TabbedDialogC::OnDialogActivated();
}
// The next dialog, with the other instrument, would take them for lines of others.
void SurveyTabbedDialog::OnDialogClosed(int result) {
  KeepBegun();
  TabbedDialogC::OnDialogClosed(result);
}
void SurveyTabbedDialog::OnTabChange(int newTab, int oldTab) {
  TabbedDialogC::OnTabChange(newTab, oldTab);
  GetSkylidHelper();
}

void SurveyTabbedDialog::OnSHF2Pressed() {
  if (m_map) m_map->OnSHF2Pressed();
}

// ---- quick codes

bool SurveyTabbedDialog::OnKeyPress(GUI::Key key) {
  bool passOn = true;
  if (m_quickCodes && m_quickCodes->HandleKey(key, passOn)) {
    m_notifySubject.Notify(NOTICE_QuickCode);
    const ODM::DbCodeDescriptorRefC code = m_model->GetQuickCode();
    if (code.IsValid()) OnQuickCode(code, code->GetCodeKind());
    return false;
  }
  return passOn ? TabbedDialogC::OnKeyPress(key) : false;
}

void SurveyTabbedDialog::OnQuickCode(const ODM::DbCodeDescriptorRefC& code, int kind) {
  if (kind != ODM::DbCodeDescriptorC::CK_Line) {
    m_notifySubject.Notify(NOTICE_MeasureOrStore);
    return;
  }
  m_model->SetQuickCode({});
  BeginLineOrArea(code);
  KeepBegun();
}

bool SurveyTabbedDialog::AddToLines(const ODM::DbTechnicalPointRefC& point) {
  KeepBegun();
  return ABL::LinesAreasManagerC::Instance()->AddPoint(m_appId, point);
}

// By a quick code or by a key of the user.
void SurveyTabbedDialog::KeepBegun() {
  for (const auto& open : GetOpenFeatures())
    if (!IsKnown(m_openBefore, open)) ABL::LinesAreasManagerC::Instance()->KeepForApp(m_appId, open);
}
}
