// The coding page of a survey: the codes of a cross-section in a row, one point for each.
#include <fstream>

#include "Form.h"
#include "app/Controls.h"
#include "app/JobHelper.h"
#include "app/Points.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/Complaint.h"
#include "gui/TabbedDialog.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "screens/SurveyPages.h"

namespace ABL {
namespace {
using namespace Screens;
constexpr unsigned ARCHIVE_KEY = 18, ARCHIVE_VERSION = 1;
constexpr unsigned POINT_AND_LINE_CODES = ODM::DbCodeDescriptorC::POINT_CODES | ODM::DbCodeDescriptorC::LINE_CODES;
constexpr const wchar_t* ROW_FILES = L".row";

AppSystemInfoC::eDevicesT GetDevice() { return AppSystemInfoC::Instance()->GetJobDevice(AppSystemInfoC::JM_MeasJob); }
}

bool CodingSettingsC::IsOn() {
  bool on = false;
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  if (archive.Open()) archive.Read(on);
  return on;
}
void CodingSettingsC::SetOn(bool on) {
  CPI::SystemArchiveC archive(0, ARCHIVE_KEY);
  QTN_ASSERT(archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(on) && archive.Store());
}

class CodingPageC;

// The row with the lines that were begun at its places. It outlives the page, which the survey removes and makes again.
class CodingRowC {
 public:
  explicit CodingRowC(SurveyModelC* model) : Model(model) {}
  struct PlaceT {
    StringC Code;
    ODM::DbFeatureRefC Line;
  };
  void SetCode(size_t place, const StringC& code);
  void Select(size_t place);  // the next point gets its code
  void Advance();             // after a stored point
  Ptr<SurveyModelC> Model;
  std::vector<PlaceT> Places;
  size_t Current = 0;
  AutoSurveyFocusMethodT Method = FM_NotUsed;
  int Direction = 1;
  bool IsActive = false;
  CodingPageC* Page = nullptr;
};

// A choice for each place and an empty one at the end, by which the row grows.
class CodingPageC : public GUI::StandardDialogC {
 public:
  explicit CodingPageC(std::shared_ptr<CodingRowC> row) : m_row(std::move(row)) {
    m_row->Page = this;
    Rebuild();
  }
  ~CodingPageC() override { m_row->Page = nullptr; }
  void Rebuild() {
    for (LineT* line : m_lines) DeleteCtrl(line);
    m_lines.clear();
    for (const auto& place : m_row->Places) AddPlace(place.Code);
    AddPlace({});
  }
  void ShowCurrent() {
    if (m_row->Current < m_lines.size()) m_lines[m_row->Current]->SetFocus();
  }
  void OnChildFocusGot(int ctrlId) override {
    StandardDialogC::OnChildFocusGot(ctrlId);
    m_row->Select(size_t(ctrlId - 1));
  }

 private:
  void AddPlace(const StringC& code) {
    LineT* line = AddLine(*this, int(m_lines.size()) + 1, HostText(HOST_Code), LineT::IC_ComboBox, true);
    auto* box = line->GetComboBoxInputCtrl();
    box->AddItem(HostText(HOST_None), 0);
    JobHelperC job;
    CodesIteratorC codes(POINT_AND_LINE_CODES);
    codes.SetDatabase(job.Open(JobHelperC::JUT_MeasJob));
    for (bool more = !codes.IsEmpty(); more; more = codes.Advance()) box->AddItem(codes.GetElementStr());
    if (!code.IsEmpty()) box->SetSelectedStr(code);
    m_chosen.Attach(line->GetSubject());
    m_lines.push_back(line);
  }
  void OnCodeChosen(int event, int ctrlId) {
    const size_t place = size_t(ctrlId - 1);
    if (event != GUI::CE_SelectionChanged || place >= m_lines.size()) return;
    const auto* box = m_lines[place]->GetComboBoxInputCtrl();
    m_row->SetCode(place, box->GetSelectedId() > 0 ? box->GetSelectedStr() : StringC());
    if (place + 1 == m_lines.size() && place < m_row->Places.size()) AddPlace({});
  }
  std::shared_ptr<CodingRowC> m_row;
  std::vector<LineT*> m_lines;
  OBS::ObserverC m_chosen{this, &CodingPageC::OnCodeChosen};
};

void CodingRowC::SetCode(size_t place, const StringC& code) {
  if (place >= Places.size()) {
    if (code.IsEmpty()) return;
    Places.resize(place + 1);
  }
  Places[place] = {code, {}};
  if (place == Current) Select(place);
}
void CodingRowC::Select(size_t place) {
  Current = place;
  JobHelperC job;
  CodesIteratorC codes(ODM::DbCodeDescriptorC::POINT_CODES);  // that of a line belongs to the line, not to its points
  codes.SetDatabase(job.Open(JobHelperC::JUT_MeasJob));
  const bool isFound = place < Places.size() && codes.Search(Places[place].Code, false);
  if (Model) Model->SetCode(isFound ? codes.GetCode() : ODM::DbCodeDescriptorRefC());
}
void CodingRowC::Advance() {
  const int count = int(Places.size());
  if (Method == FM_NotUsed || count == 0) return;
  int next = int(Current) + Direction;
  if (next < 0 || next >= count) {  // the next cross-section
    if (Method == FM_ZigZag) Direction = -Direction;
    next = Method == FM_ZigZag ? int(Current) : 0;
  }
  Select(size_t(next));
  if (Page) Page->ShowCurrent();
}

namespace {
// A row under a name, in the folder of code lists.
class SaveRowC : public FormC {
 public:
  explicit SaveRowC(std::shared_ptr<CodingRowC> row) : FormC(Text(TXT_SaveRow)), m_row(std::move(row)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_name = AddLine(page, 1, HostText(HOST_Name), LineT::IC_String);
    m_name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  }
  bool Take() override {
    StringC folder;
    if (!CPI::SensorC::GetInstance()->GetPath(GetDevice(), CPI::ftCodes, folder)) return false;
    StringC name = GetText(m_name);
    name.ReplaceInvalidFileChars();
    std::ofstream file((folder + name + StringC(ROW_FILES)).ToPath());
    for (const auto& place : m_row->Places) file << place.Code.ToUtf8() << '\n';
    if (!file.flush()) GUI::Complain(*m_page, HostText(HOST_FileNotWritten));
    return bool(file);
  }

 private:
  std::shared_ptr<CodingRowC> m_row;
  LineT* m_name = nullptr;
};
class LoadRowC : public FormC {
 public:
  explicit LoadRowC(std::shared_ptr<CodingRowC> row) : FormC(Text(TXT_LoadRow)), m_row(std::move(row)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    auto file = std::make_unique<FileComboLineCtrlC>();
    file->SetFolder(GetDevice(), CPI::ftCodes);
    file->SetPattern(StringC(L"*") + StringC(ROW_FILES));
    file->SetCaption(HostText(HOST_Name));
    m_file = page.AddCtrl(std::move(file));
  }
  bool Take() override {
    std::ifstream file(m_file->GetFilePath().ToPath());
    if (!file) return false;
    m_row->Places.clear();
    for (std::string line; std::getline(file, line);) m_row->Places.push_back({StringC::FromUtf8(line), {}});
    if (m_row->Page) m_row->Page->Rebuild();
    m_row->Select(0);
    return true;
  }

 private:
  std::shared_ptr<CodingRowC> m_row;
  FileComboLineCtrlC* m_file = nullptr;
};
}

SkylidDlgHelperC::SkylidDlgHelperC() = default;
SkylidDlgHelperC::SkylidDlgHelperC(SurveyModelC* model, GUI::TabbedDialogC*, int, const StringC&, const StringC&)
    : m_row(std::make_shared<CodingRowC>(model)) {}
bool SkylidDlgHelperC::IsPageAvailable() const { return m_row && CodingSettingsC::IsOn(); }
std::unique_ptr<GUI::BaseDialogC> SkylidDlgHelperC::CreatePage(int, GUI::TabbedDialogC*, GSV::GeospatialViewCtrlC*) {
  return IsPageAvailable() ? std::make_unique<CodingPageC>(m_row) : nullptr;
}
void SkylidDlgHelperC::SetPageActive(bool active) {
  if (m_row) m_row->IsActive = active;
}
bool SkylidDlgHelperC::IsPageActive() const { return m_row && m_row->IsActive; }
bool SkylidDlgHelperC::IsReady() const { return m_row && !m_row->Places.empty(); }
bool SkylidDlgHelperC::IsBusy() const {
  constexpr int ready = 1;
  return m_row && m_row->Model && m_row->Model->GetMeasState() > ready;
}
bool SkylidDlgHelperC::IsAutoSurvey() const { return m_row && m_row->Method != FM_NotUsed; }
bool SkylidDlgHelperC::StartAutoSurvey(AutoSurveyFocusMethodT method) {
  if (!IsReady() || method == FM_NotUsed) return false;
  m_row->Method = method;
  m_row->Direction = 1;
  return true;
}
void SkylidDlgHelperC::StopAutoSurvey() {
  if (m_row) m_row->Method = FM_NotUsed;
}
std::unique_ptr<GUI::ControllerC> SkylidDlgHelperC::CreateSaveTemplate() {
  return m_row ? std::make_unique<SaveRowC>(m_row) : nullptr;
}
std::unique_ptr<GUI::ControllerC> SkylidDlgHelperC::CreateLoadTemplate() {
  return m_row ? std::make_unique<LoadRowC>(m_row) : nullptr;
}

bool SkylidDlgHelperC::Store(MeasResultsC& results, IdGeneratorC& ids, std::vector<ODM::DbTechnicalPointRefC>& stored,
                             std::vector<ODM::DbFeatureRefC>& toEdit) {
  if (!IsPageActive()) return false;
  CodingRowC& row = *m_row;
  if (!results.Store()) return false;
  const auto point = results.GetTechPointRef();
  stored.push_back(point);
  if (row.Current < row.Places.size() && point.IsValid()) {
    auto& place = row.Places[row.Current];
    ODM::DbDatabaseC* job = point->GetDatabase();
    CodesIteratorC lineCodes(ODM::DbCodeDescriptorC::LINE_CODES);
    lineCodes.SetDatabase(job);
    if (lineCodes.Search(place.Code, false)) {
      auto* lines = LinesAreasManagerC::Instance();
      if (!place.Line.IsValid()) {
        place.Line = lines->BeginLine(job, place.Code);
        if (place.Line.IsValid()) toEdit.push_back(place.Line);
      }
      QTN_ASSERT(lines->AddPointToLine(point, place.Line, job) == LinesAreasManagerC::AR_Ok);
    }
  }
  ids.GenerateNextPointIdAfterStore();
  row.Advance();
  return true;
}
}
