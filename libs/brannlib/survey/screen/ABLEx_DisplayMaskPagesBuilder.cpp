#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/Menu.h"

namespace ABLEx {
namespace {
constexpr int MASK_COUNT = 3, EVENT_MasksChanged = 4000;
}

DisplayMaskPagesBuilder::DisplayMaskPagesBuilder(int appId)
    : m_appId(appId ? appId : int(UTLEx::ThisAppC::Id())), m_coding(std::make_unique<ABL::SkylidDlgHelperC>()) {}

bool DisplayMaskPagesBuilder::AddDisplayMask(int dialogId, int mask) {
  const auto isTaken = [this](int one) {
    return std::any_of(m_masks.begin(), m_masks.end(), [one](const MaskT& m) { return m.Mask == one; });
  };
  if (mask < 0)
    for (mask = 0; isTaken(mask);) ++mask;
  if (mask >= MASK_COUNT || isTaken(mask)) return false;
  m_masks.push_back({dialogId, mask});
  return true;
}

void DisplayMaskPagesBuilder::EnableTagstreamPage(int dialogId) { m_codingId = dialogId; }

void DisplayMaskPagesBuilder::HideLine(int captionText) {
  m_hiddenLines.insert(captionText);
  for (const MaskT& mask : m_masks)
    if (const int page = FindPage(mask.DialogId); page >= 0) ApplyLineRules(m_tabs->GetPage(page)->GetFirstChild());
}

void DisplayMaskPagesBuilder::LockLine(int captionText, bool locked) {
  m_lockedLines[captionText] = locked;
  for (const MaskT& mask : m_masks)
    if (const int page = FindPage(mask.DialogId); page >= 0) ApplyLineRules(m_tabs->GetPage(page)->GetFirstChild());
}

void DisplayMaskPagesBuilder::ApplyLineRules(GUI::WidgetC* widget) const {
  for (; widget; widget = widget->GetNextSibling()) {
    auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(widget);
    if (!line) {
      ApplyLineRules(widget->GetFirstChild());
      continue;
    }
    const StringC caption = line->GetCaption();
    for (const int text : m_hiddenLines)
      if (caption == HostText(text)) line->SetHidden(true);
    for (const auto& [text, locked] : m_lockedLines)
      if (caption == HostText(text))
        line->SetCtrlState(locked ? GUI::BaseCtrlC::CS_FocusUnable : GUI::BaseCtrlC::CS_ReadWrite);
  }
}

bool DisplayMaskPagesBuilder::AddPagesToDialog(GUI::TabbedDialogC* tabs, GUI::ModelC* surveyModel) {
  auto* model = dynamic_cast<ABL::SurveyModelC*>(surveyModel);
  if (!QTN_ASSERT(tabs && !m_tabs && model)) return false;
  m_tabs = tabs;
  m_model = model;
  m_firstPosition = tabs->GetPageCount();
  for (const MaskT& mask : m_masks)
    if (ABL::DisplayMaskSettingsC::IsDefined(mask.Mask, GetMeasSys())) InsertMask(mask, tabs->GetPageCount());
  if (m_codingId > 0) InsertCodingPage();
  m_systemEvents.Attach(ABL::SystemStateC::Instance()->GetSubject());
  return true;
}

int DisplayMaskPagesBuilder::GetMeasSys() const {
  return dynamic_cast<GBL::SurveyModelC*>(m_model.p) ? ABL::SystemStateC::MS_Gps : ABL::SystemStateC::MS_Tps;
}

int DisplayMaskPagesBuilder::FindPage(int dialogId) const {
  int index = -1;
  return m_tabs && m_tabs->GetDialogForId(dialogId, &index) ? index : -1;
}

bool DisplayMaskPagesBuilder::InsertMask(const MaskT& mask, int position) {
  auto page = std::make_unique<ABL::DisplayMaskDialogC>(mask.Mask, m_model.p, GetMeasSys());
  page->SetId(mask.DialogId);
  ApplyLineRules(page->GetFirstChild());
  const StringC caption = page->GetMaskName(), icon = page->GetImageUrl();
  return QTN_ASSERT(m_tabs->InsertPage(position, std::move(page), caption, icon));
}

bool DisplayMaskPagesBuilder::InsertCodingPage() {
  const auto picture = [this](const wchar_t* name) { return GUI::GetAppResourceUrl(m_appId, StringC(name)); };
  const int position = m_tabs->GetPageCount();
  m_coding = std::make_unique<ABL::SkylidDlgHelperC>(m_model.p, m_tabs, position,
                                                     picture(L"TabIcons/AutoSurveyPausePage_$SCALEFACTOR$.png"),
                                                     picture(L"TabIcons/AutoSurveyRunPage_$SCALEFACTOR$.png"));
  if (!m_coding->IsPageAvailable()) return false;
  auto page = m_coding->CreatePage(GetMeasSys(), m_tabs, dynamic_cast<GSV::GeospatialViewCtrlC*>(m_tabs->GetMapCtrl()));
  if (!QTN_ASSERT(page)) return false;
  page->SetId(m_codingId);
  return QTN_ASSERT(
      m_tabs->AddPage(std::move(page), HostText(HOST_Codes), picture(L"TabIcons/SkylidPage_$SCALEFACTOR$.png")));
}

bool DisplayMaskPagesBuilder::InsertTagstreamPage() {
  if (!QTN_ASSERT(m_tabs && m_codingId == -1)) return false;
  EnableTagstreamPage();
  return InsertCodingPage();
}

bool DisplayMaskPagesBuilder::RemoveTagstreamPage() {
  if (!QTN_ASSERT(m_tabs && m_codingId > 0)) return false;
  const int page = FindPage(std::exchange(m_codingId, -1));
  m_coding = std::make_unique<ABL::SkylidDlgHelperC>();
  if (page < 0) return false;
  m_model->SetCode({});
  return QTN_ASSERT(m_tabs->RemovePage(page));
}

bool DisplayMaskPagesBuilder::RemovePages() {
  if (!QTN_ASSERT(m_tabs)) return false;
  m_systemEvents.Detach();
  for (const MaskT& mask : m_masks)
    if (const int page = FindPage(mask.DialogId); page >= 0) QTN_ASSERT(m_tabs->RemovePage(page));
  m_masks.clear();
  if (m_codingId > 0) RemoveTagstreamPage();
  m_tabs = nullptr;
  m_model = nullptr;
  return true;
}

void DisplayMaskPagesBuilder::OnSystemEvent(int event, int) {
  if (event == EVENT_MasksChanged) RefreshMasks();
}

// A page in front is replaced by its successor without another one showing up between them.
void DisplayMaskPagesBuilder::RefreshMasks() {
  int position = m_firstPosition;
  for (const MaskT& mask : m_masks) {
    const int former = FindPage(mask.DialogId);
    if (former >= 0) {
      m_tabs->GetPage(former)->SetId(-1);
      position = former + 1;
    }
    if (ABL::DisplayMaskSettingsC::IsDefined(mask.Mask, GetMeasSys()) && InsertMask(mask, position)) ++position;
    if (former >= 0 && m_tabs->RemovePage(former)) --position;
  }
}

int DisplayMaskPagesBuilder::GetMaskDialogId(int index) const {
  return index >= 0 && index < int(m_masks.size()) ? m_masks[index].DialogId : -1;
}
GUI::TabbedDialogC* DisplayMaskPagesBuilder::GetTabbedDialog() const { return m_tabs; }
ABL::SkylidDlgHelperC* DisplayMaskPagesBuilder::GetSkylidHelper() const { return m_coding.get(); }
}
