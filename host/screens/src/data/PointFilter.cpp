#include "Lines.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "gui/TabbedDialog.h"
#include "job/KeptPoint.h"
#include "screens/DataManagement.h"

namespace ABL {
namespace {
using namespace Screens;
enum {
  CTRL_Show = 1,
  CTRL_From,
  CTRL_To,
  CTRL_Pattern,
  CTRL_TimeFrom,
  CTRL_TimeTo,
  CTRL_Centre,
  CTRL_Radius,
  CTRL_Code,
  CTRL_Sort,
  CTRL_Best
};
constexpr int FILTER_CHANGED = 3, FILTER_VALUE = 2;  // notice of a job
constexpr int OPTION_CheckMarks = 8;
constexpr unsigned ORDER_ARCHIVE = 19;
}

// One choice of what to show, and the lines that belong to it.
class FilterPageC : public GUI::StandardDialogC {
 public:
  FilterPageC() : m_modeObserver(this, &FilterPageC::OnModeChosen) {
    m_mode = AddLine(*this, CTRL_Show, Text(TXT_Show), LineT::IC_ComboBox);
    AddMode(PFM_NotDeleted, TXT_AllPoints, {});
    AddMode(PFM_IdRange, TXT_IdRange, {AddText(CTRL_From, TXT_IdFrom), AddText(CTRL_To, TXT_IdTo)});
    AddMode(PFM_Pattern, TXT_IdLike, {AddText(CTRL_Pattern, TXT_IdPattern)});
    AddMode(PFM_Time, TXT_TimeRange,
            {AddLine(*this, CTRL_TimeFrom, Text(TXT_TimeFrom), LineT::IC_Date, true),
             AddLine(*this, CTRL_TimeTo, Text(TXT_TimeTo), LineT::IC_Date, true)});
    AddMode(
        PFM_Radius, TXT_WithinRadius,
        {AddText(CTRL_Centre, TXT_Centre), AddLine(*this, CTRL_Radius, Text(TXT_Radius), LineT::IC_Distance, true)});
    auto* code = AddLine(*this, CTRL_Code, HostText(HOST_Code), LineT::IC_String, true);
    AddMode(PFM_Code, TXT_WithCode, {code});
    m_sort = AddLine(*this, CTRL_Sort, Text(TXT_SortBy), LineT::IC_ComboBox);
    for (int sort = 1; sort <= 4; ++sort) {
      m_sort->GetComboBoxInputCtrl()->AddItem(Text(TextTokenT(TXT_SortIdUp + sort - 1)), sort);
    }
    m_best = AddCheck(*this, CTRL_Best, Text(TXT_HighestClass));
    m_modeObserver.Attach(m_mode->GetSubject());
  }

  // Without a job: of the measuring job.
  void Show(const DMPointFilterSettingC& filter, ODM::DbDatabaseC* job) {
    m_job = job;
    auto* modes = m_mode->GetComboBoxInputCtrl();
    if (!modes->SetSelectedId(filter.GetMode())) modes->SetSelectedId(PFM_NotDeleted);
    SetText(CTRL_From, filter.GetFromId());
    SetText(CTRL_To, filter.GetToId());
    SetText(CTRL_Pattern, filter.GetIdPattern());
    m_centre = filter.GetCentreId();  // OnShow shows it
    SetText(CTRL_Code, filter.GetCodeName());
    SetNumber(CTRL_TimeFrom, filter.GetFromTime());
    SetNumber(CTRL_TimeTo, filter.GetToTime());
    SetNumber(CTRL_Radius, filter.GetRadius());
    m_sort->GetComboBoxInputCtrl()->SetSelectedId(filter.GetSort());
    m_best->SetChecked(filter.GetPointMode() == PM_HighestClass);
    ShowLinesOfMode();
  }
  void OnShow() override {  // the point may have got another id
    if (GetText(CTRL_Centre) == m_centreId) SetText(CTRL_Centre, m_centreId = FindCentreId());
  }
  void Read(DMPointFilterSettingC& filter) {
    filter.SetMode(int16_t(m_mode->GetComboBoxInputCtrl()->GetSelectedId()));
    filter.SetFromId(GetText(CTRL_From));
    filter.SetToId(GetText(CTRL_To));
    filter.SetIdPattern(GetText(CTRL_Pattern));
    filter.SetCentreId(NoteCentre());
    filter.SetCodeName(GetText(CTRL_Code));
    filter.SetFromTime(std::floor(GetNumber(CTRL_TimeFrom)));
    const double lastDay = GetNumber(CTRL_TimeTo);
    constexpr double endOfDay = 1 - 1.0 / 86400;
    filter.SetToTime(lastDay > 0 ? std::floor(lastDay) + endOfDay : 0);
    filter.SetRadius(GetNumber(CTRL_Radius));
    filter.SetSort(int16_t(m_sort->GetComboBoxInputCtrl()->GetSelectedId()));
    filter.SetPointMode(m_best->IsChecked() ? PM_HighestClass : PM_All);
  }

 private:
  LineT* AddText(int id, TextTokenT caption) { return AddLine(*this, id, Text(caption), LineT::IC_String, true); }
  void AddMode(int mode, TextTokenT text, std::vector<LineT*> lines) {
    m_mode->GetComboBoxInputCtrl()->AddItem(Text(text), mode);
    m_linesOfMode[mode] = std::move(lines);
  }
  void OnModeChosen(int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowLinesOfMode();
  }
  void ShowLinesOfMode() {
    const int chosen = m_mode->GetComboBoxInputCtrl()->GetSelectedId();
    for (const auto& [mode, lines] : m_linesOfMode) {
      for (LineT* line : lines) line->SetHidden(mode != chosen);
    }
  }
  LineT* Line(int id) { return GetCtrlAs<LineT>(id); }
  void SetText(int id, const StringC& text) { Line(id)->GetStringInputCtrl()->SetString(text); }
  StringC GetText(int id) { return Line(id)->GetStringInputCtrl()->GetString(); }
  void SetNumber(int id, double value) {
    auto* input = Line(id)->GetValueInputCtrl();
    value > 0 ? input->SetValue(value) : input->SetEmpty();
  }
  double GetNumber(int id) {
    const double value = Line(id)->GetValueInputCtrl()->GetValue();
    return std::isnan(value) ? 0 : value;
  }
  ODM::KeptPointC FindCentre(const StringC& text) const {
    ODM::DbDatabaseC* job = m_job ? m_job.p : GetMeasJob();
    return job && job->IsOpen() ? ODM::KeptPointC(*job, text) : ODM::KeptPointC();
  }
  StringC FindCentreId() const {  // empty: it is gone
    const ODM::KeptPointC centre = FindCentre(m_centre);
    if (centre.GetId().IsEmpty()) return ODM::KeptPointC::ReadId(m_centre);  // that of another job
    return centre.Get().IsValid() ? centre.GetId() : StringC();
  }
  StringC NoteCentre() {
    const StringC id = GetText(CTRL_Centre), centre = id == m_centreId ? m_centre : id;
    const StringC note = FindCentre(centre).ToText();
    return note.IsEmpty() ? centre : note;
  }

  Ptr<ODM::DbDatabaseC> m_job;
  StringC m_centre, m_centreId;  // as it is kept, and as it is called by now
  LineT *m_mode, *m_sort;
  GUI::CheckBoxCtrlC* m_best;
  std::map<int, std::vector<LineT*>> m_linesOfMode;
  OBS::ObserverC m_modeObserver;
};

DMSettingsC::DMSettingsC() {
  CPI::SystemArchiveC archive(0, ORDER_ARCHIVE);
  int16_t sort = m_filter.GetSort(), pointMode = m_filter.GetPointMode();
  if (!archive.Open() || !archive.Read(sort) || !archive.Read(pointMode)) return;
  m_filter.SetSort(sort);
  m_filter.SetPointMode(pointMode);
}
void DMSettingsC::StoreOrder(const DMPointFilterSettingC& filter) {
  CPI::SystemArchiveC archive(0, ORDER_ARCHIVE);
  QTN_ASSERT(archive.SetVersionNumber(1) && archive.Write(filter.GetSort()) && archive.Write(filter.GetPointMode()) &&
             archive.Store());
}
DMSettingsC::DMSettingsC(int pages, int options) : m_pages(pages), m_options(options), m_madeByApp(true) {}
DMPointFilterSettingC& DMSettingsC::GetFilter() { return m_filter; }
const DMPointFilterSettingC& DMSettingsC::GetFilter() const { return m_filter; }
void DMSettingsC::SetFilter(const DMPointFilterSettingC& filter) { m_filter = filter; }
bool DMSettingsC::GetSettingsMadeByAppl() const { return m_madeByApp; }
bool DMSettingsC::HasPage(int page) const { return (m_pages & page) != 0; }
bool DMSettingsC::HasCheckMarks() const { return (m_options & OPTION_CheckMarks) != 0; }

DMFilterModelC::DMFilterModelC(ODM::DbDatabaseC* job) : m_database(job) {
  const auto record = job ? job->FindGenericResult("PointFilter") : ODM::DbGenericResultRefC();
  if (!record.IsNull()) m_filter = DMPointFilterAccessorC(&*record).GetSetting();
  const DMSettingsC lists;
  m_filter.SetSort(lists.GetFilter().GetSort());
  m_filter.SetPointMode(lists.GetFilter().GetPointMode());
}
DMPointFilterSettingC* DMFilterModelC::GetFilterSetting() { return &m_filter; }
bool DMFilterModelC::Store() {
  if (!m_database) return false;
  const bool isWritten = WriteToJob(m_database.p, [&] {
    DMPointFilterAccessorC record;
    const bool isStored =
        record.Attach(*m_database) && record.SetSetting(m_filter) && record.SetOn(m_filter.GetMode() != PFM_NotDeleted);
    return QTN_ASSERT(isStored);
  });
  if (!isWritten) return false;
  m_database->GetSubject().Notify(FILTER_CHANGED, FILTER_VALUE);
  return true;
}

DMFilterControllerC::DMFilterControllerC(DMPointFilterSettingC* setting) : m_setting(setting) {}
DMFilterControllerC::DMFilterControllerC(ODM::DbDatabaseC* job, DMPointFilterSettingC* setting)
    : m_job(job), m_setting(setting) {
  if (setting) return;
  m_jobFilter = new DMFilterModelC(job);
  m_setting = m_jobFilter->GetFilterSetting();
}
void DMFilterControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  if (m_page || !QTN_ASSERT(m_setting)) return;
  SetTitle(HostText(HOST_Filter));
  m_page = GetTabbedDialog()->AddPage(std::make_unique<FilterPageC>(), HostText(HOST_Filter));
  m_page->Show(*m_setting, m_job.p);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void DMFilterControllerC::OnF1Pressed() {
  if (!m_page || !m_page->ConfirmInput()) return;
  m_page->Read(*m_setting);
  if (m_jobFilter) DMSettingsC::StoreOrder(*m_setting);
  if (!m_jobFilter || m_jobFilter->Store()) Close(GUI::EC_KEY_CONT);
}
}
