#include "GTK_Texts.h"
#include "app/Controls.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "base/Cpi.h"
#include "gtk/pages/GTK_ElementList.h"
#include "gtk/pages/GTK_Pages.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "job/CoordSystem.h"

namespace GTK {
using ABL::AppSystemInfoC, ABL::JobComboLineC, GUI::ComboLineCtrlC;
using MessageT = GUI::MessageDialogC;

namespace {
enum { LIN_Source = 1, LIN_Reference = 3, LIN_Device = 4, LIN_Alignment = 5, LIN_Profile = 6, LIN_FirstJob = 10 };
enum {
  MSG_ChooseFirst = 8055,
  MSG_OtherSystem = 8053,
  MSG_HeightsOfPoints = 8092,
  MSG_HeightsOfLine = 8093,
  MSG_Stored = 8095
};

struct SourceT {
  int source;
  TextTokenT text;
  AppSystemInfoC::JobModeT role;
};
constexpr SourceT SOURCES[] = {{ImportChoiceS::DSC_DataJob, GTK_DataJob, AppSystemInfoC::JM_DataJob},
                               {ImportChoiceS::DSC_Road, GTK_RoadDesign, AppSystemInfoC::JM_RoadJob},
                               {ImportChoiceS::DSC_Rail, GTK_RailDesign, AppSystemInfoC::JM_RailJob},
                               {ImportChoiceS::DSC_RoadRlx, GTK_RoadFiles, AppSystemInfoC::JM_None}};
}

class ImportPageC : public GUI::StandardDialogC {
 public:
  explicit ImportPageC(GtkModelC& model) : m_model(model) {
    const ImportChoiceS& last = model.GetImportChoice();
    m_source = Add(LIN_Source, GTK_From, std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_ComboBox));
    for (const SourceT& s : SOURCES) m_source->GetComboBoxInputCtrl()->AddItem(Text(s.text), s.source);
    m_source->GetComboBoxInputCtrl()->SetSelectedId(last.source);
    for (size_t i = 0; i < m_jobs.size(); ++i) {
      m_jobs[i] = Add(LIN_FirstJob + int(i), GTK_Job, std::make_unique<JobComboLineC>(SOURCES[i].role));
      if (SOURCES[i].source != ImportChoiceS::DSC_DataJob) continue;  // a newer road counts from the next import on
      m_jobs[i]->GetJobBox()->SetDeviceMask(AppSystemInfoC::GetDeviceMask() & ~unsigned(AppSystemInfoC::eUsb));
      if (last.source == ImportChoiceS::DSC_DataJob && !last.job.empty())
        m_jobs[i]->GetJobBox()->SetSelectedJobUnique(StringC(last.job), last.device);
    }
    m_system = GUI::AddOutput(*this, ComboLineCtrlC::IC_String, Text(GTK_CoordSystem));
    m_reference = Add(LIN_Reference, GTK_Line, std::make_unique<GtkReferenceComboLineC>(&model, true));
    m_device = Add(LIN_Device, HOST_FromDevice, std::make_unique<ABL::MemoryDeviceCtrlC>());
    if (!m_device->SetSelectedMemDevice(last.fileDevice))
      m_device->SetSelectedMemDevice(AppSystemInfoC::GetDefaultDevice());
    m_alignment = Add(LIN_Alignment, GTK_Alignment, std::make_unique<ABL::FileComboLineCtrlC>());
    m_alignment->SetPattern(L"ALN*.RLX");
    m_profile = Add(LIN_Profile, GTK_Profile, std::make_unique<ABL::FileComboLineCtrlC>());
    m_profile->SetEmptyAllowed(true);
    m_profile->SetPattern(L"PRF*.RLX");
    ShowSource();
  }

  int GetSource() const { return m_source->GetComboBoxInputCtrl()->GetSelectedId(); }
  bool IsRlx() const { return GetSource() == ImportChoiceS::DSC_RoadRlx; }
  // False: nothing is chosen.
  bool TakeChoice(ImportChoiceS& choice) {
    choice.source = GetSource();
    if (IsRlx()) {
      choice.fileDevice = m_device->GetSelectedMemDevice();
      choice.alignment = m_alignment->GetFilePath().ToPath();
      choice.profile = m_profile->GetFilePath().ToPath();
      return !choice.alignment.empty();
    }
    JobComboLineC* line = GetJobLine();
    const ODM::DbDatabaseInfoC* info = line->GetJobBox()->GetSelectedDbInfo();
    if (!info || m_model.GetCurrentFeatureRef().IsNull()) return false;
    choice.device = line->GetJobBox()->GetSelectedDevice();
    choice.job = info->GetDatabaseName();
    choice.reference = m_reference->GetComboBoxDynInputCtrl()->GetSelectedStr(true);
    return true;
  }
  // The line would lie elsewhere: its job has another coordinate system than the one in use.
  bool IsElsewhere() const {
    ODM::DbTransformationSetC system;
    if (IsRlx() || !m_job.GetJobTrfSet(system) || IsFree(system)) return false;
    return system.GetName().Compare(AppSystemInfoC::Instance()->GetCoordSystemName(), false) != 0;
  }

 private:
  template <class T>
  T* Add(int id, unsigned caption, std::unique_ptr<T> line) {
    line->SetId(id);
    line->SetCaption(StringC(GTK_APP_ID, caption));
    m_observer.Attach(line->GetSubject());
    return AddCtrl(std::move(line));
  }
  static bool IsFree(const ODM::DbTransformationSetC& system) {
    const int kind = system.GetSystemType();
    return kind == CVT::CoordSystemDefC::CST_None || kind == CVT::CoordSystemDefC::CST_WGS84;
  }
  JobComboLineC* GetJobLine() const {
    for (size_t i = 0; i < m_jobs.size(); ++i)
      if (SOURCES[i].source == GetSource()) return m_jobs[i];
    return nullptr;
  }
  void OnChanged(int event, int id) {
    if (event != GUI::CE_SelectionChanged) return;
    if (id == LIN_Source || id == LIN_Device) ShowSource();
    if (id >= LIN_FirstJob) OpenJob();
  }
  void ShowSource() {
    const bool isRlx = IsRlx();
    for (JobComboLineC* line : m_jobs) line->SetHidden(line != GetJobLine());
    for (GUI::CtrlC* line : {static_cast<GUI::CtrlC*>(m_system), static_cast<GUI::CtrlC*>(m_reference)})
      line->SetHidden(isRlx);
    for (GUI::CtrlC* line : {static_cast<GUI::CtrlC*>(m_device), static_cast<GUI::CtrlC*>(m_alignment),
                             static_cast<GUI::CtrlC*>(m_profile)})
      line->SetHidden(!isRlx);
    m_model.GetImportChoice().source = GetSource();
    if (!isRlx) {
      m_reference->SetCaption(Text(GetSource() == ImportChoiceS::DSC_DataJob ? GTK_Line : GTK_DesignLine));
      return OpenJob();
    }
    const ImportChoiceS& last = m_model.GetImportChoice();
    for (const auto& [line, file] : {std::pair(m_alignment, &last.alignment), {m_profile, &last.profile}}) {
      line->SetFolder(m_device->GetSelectedMemDevice(), CPI::ftRlx);
      GUI::ComboBoxDynCtrlC& files = *line->GetComboBoxDynInputCtrl();
      const bool isListed = !file->empty() && files.SetSelectedStr(StringC::FromPath(file->filename()));
      if (!file->empty() && (!isListed || line->GetFilePath().ToPath() != *file)) files.SetNoneSelected(true);
    }
  }
  void OpenJob() {
    ABL::JobComboBoxC& jobs = *GetJobLine()->GetJobBox();
    if (GetSource() == ImportChoiceS::DSC_Road && jobs.IsNoneSelected()) jobs.SetNoneSelected(false);  // the first road
    const ODM::DbDatabaseInfoC* info = jobs.GetSelectedDbInfo();
    m_model.SetDatabase(nullptr);
    m_job.Close();
    ODM::DbDatabaseC* job = info ? m_job.Open(*info, jobs.GetSelectedDevice()) : nullptr;
    m_model.SetDatabase(job);
    ODM::DbTransformationSetC system;
    const bool hasSystem =
        job && m_job.GetJobTrfSet(system) && system.GetSystemType() != CVT::CoordSystemDefC::CST_None;
    const bool isWgs84 = hasSystem && system.GetSystemType() == CVT::CoordSystemDefC::CST_WGS84;
    m_system->GetStringInputCtrl()->SetString(isWgs84     ? HostText(HOST_Wgs84)
                                              : hasSystem ? system.GetName()
                                                          : HostText(HOST_NoneInBrackets));
    m_reference->GetComboBoxDynInputCtrl()->SetNoneSelected(false);
    m_reference->SetCtrlState(job ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
  }

  GtkModelC& m_model;
  ABL::JobHelperC m_job;
  ComboLineCtrlC *m_source, *m_system;
  std::array<JobComboLineC*, 3> m_jobs{};
  GtkReferenceComboLineC* m_reference;
  ABL::MemoryDeviceCtrlC* m_device;
  ABL::FileComboLineCtrlC *m_alignment, *m_profile;
  OBS::ObserverC m_observer{this, &ImportPageC::OnChanged};
};

GtkImportControllerC::GtkImportControllerC(GtkModelC* app)
    : m_app(app), m_model(new GtkModelC), m_modelObserver([this](int event, int value) {
        if (event == 5104) m_app->GetModelSubject().Notify(event, value);  // a stored line is about to be overwritten
      }) {
  SetTitle(Text(GTK_ImportLine));
  m_model->SetPolylinesOnly(false);
  m_model->SetImportAreaAsPolyline(true);
  m_model->SetLinesAndArcsOnly(app->IsLinesAndArcsOnly());
  m_model->SetDisplayMapAlignmentTitle(app->IsDisplayMapAlignmentTitle());
  m_model->SetViewingVolumeJob(app->GetDatabase());
  m_model->GetImportChoice() = app->GetImportChoice();
  m_model->m_isImport = true;
  m_modelObserver.Attach(m_model->GetModelSubject());
  SetModel(m_model.Get());
}
GtkImportControllerC::~GtkImportControllerC() = default;
const ImportChoiceS& GtkImportControllerC::GetChoice() const { return m_model->GetImportChoice(); }

void GtkImportControllerC::OnInitController() {
  GUI::ControllerC::OnInitController();
  if (m_page) return;
  m_page = AddDialog(1, std::make_unique<ImportPageC>(*m_model));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void GtkImportControllerC::OnF1Pressed() {
  if (!m_page->TakeChoice(m_model->GetImportChoice())) {
    GUI::ShowMessage(MessageT::MT_Warning, MSG_ChooseFirst, GTK_APP_ID, GTK_ChooseLine, MessageT::MBR_Ok, -1);
    return;
  }
  if (m_page->IsElsewhere()) {
    GUI::ShowMessage(MessageT::MT_Warning, MSG_OtherSystem, GTK_APP_ID, GTK_OtherSystem, MessageT::MBR_Ok, -1);
    return;
  }
  if (!(m_page->IsRlx() ? m_model->CreateReferenceFromRlxRoadFiles() : m_model->CreateReferenceGeometry(true))) return;
  const GtkReferenceGeometryC& line = *m_model->GetReferenceGeometry();
  const bool isPlan = line.GetReferenceType() == GMP::GeometryBaseC::GT_Polyline2D ||
                      line.GetReferenceType() == GMP::GeometryBaseC::GT_Area2D;
  if (isPlan && line.Is3DPoints()) {
    const bool ofPoints = line.IsBuiltFromTechPoints();
    if (GUI::Ask(ofPoints ? MSG_HeightsOfPoints : MSG_HeightsOfLine,
                 Text(ofPoints ? GTK_UsePointHeights : GTK_UseLineHeights))) {
      if (!m_model->TransformToReference3D()) return;
    } else {
      for (int i = 0; i < line.GetSegmentCount(); ++i)
        line.GetSegment(i)->MapPoints([](GMP::Point3DC& p) { return p.SetZ(GMP::NaN()), true; });
    }
  }

  ODM::DbDatabaseC* target = m_app->GetImportToDatabase() ? m_app->GetImportToDatabase() : m_app->GetDatabase();
  const StringC name = m_model->GetReferenceGeometry()->GetName();
  ODM::DbFeatureRefC stored;
  const auto result = m_model->StoreReferenceGeometry(target, true, stored);
  if (result == GtkModelC::ST_Kept) GUI::ShowInfo(Text(GTK_NothingStored));
  if (result == GtkModelC::ST_Kept || result == GtkModelC::ST_Failed) return;
  m_stored = stored;
  const StringC storedName = stored->GetName();
  StringC question;
  if (storedName == name)
    question.Format(Text(GTK_StoredAs), storedName);
  else
    question.Format(Text(GTK_StoredAsOther), name, storedName);
  if (!GUI::Ask(MSG_Stored, question)) Close(GUI::EC_KEY_CONT);
}
}
