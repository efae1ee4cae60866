#include "PTS_Converter.h"
#include "PTS_Texts.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "brannlib/run/BRANN_App.h"
#include "export/app/EXP_BaseController.h"
#include "gui/Message.h"
#include "job/Media.h"

namespace PTS {
class PTSConfigModelC : public EXP::BaseConfigModelC {  // where to; nothing of its own
 public:
  PTSConfigModelC() : BaseConfigModelC(PTS_APP_ID, VERSION, JM_PTS_APPLICATION_NAME) {}

 private:
  static constexpr unsigned VERSION = 1;
};

class CloudDumpModelC : public EXP::BaseModelC {
 public:
  CloudDumpModelC() { SetConfigModel(new PTSConfigModelC); }
  StringC GetFileExtension() const override { return L"pts"; }
  unsigned GetApplicationId() const override { return PTS_APP_ID; }
};

class CloudDumpDialogC : public EXP::BaseDialogC {
 public:
  std::unique_ptr<GUI::ComboLineCtrlC> CreateCtrl(int id) override {
    if (id != CTRL_Scans) return BaseDialogC::CreateCtrl(id);
    auto line = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int);
    line->SetId(id);
    line->SetCaption(Text(P_PTS_SCANS));
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
  }

  void OnInitDialog() override {
    BaseDialogC::OnInitDialog();
    SetTitle(Text(T_PTS_EXPORTER));
    for (const int id : {int(CTRL_MeasJob), CTRL_Scans, int(CTRL_OutputDevice), int(CTRL_OutputFolder)})
      QTN_ASSERT(AddCtrl(CreateCtrl(id)));
    GetComboLineCtrl(CTRL_MeasJob)->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    QTN_ASSERT(Group(CTRL_MeasJob, CTRL_Scans));
    QTN_ASSERT(Group(CTRL_OutputDevice, CTRL_OutputFolder));
  }

  void OnValueChanged(int lineId, int value) override {
    BaseDialogC::OnValueChanged(lineId, value);
    if (lineId != CTRL_MeasJob) return;
    m_onJob.Detach();
    if (ODM::DbDatabaseC* job = ABL::GetMeasJob()) m_onJob.Attach(job->GetSubject());
    ShowScanCount();
  }

 private:
  static constexpr int CTRL_Scans = 7;

  void ShowScanCount() {
    auto* line = dynamic_cast<ABL::JobComboLineC*>(GetComboLineCtrl(CTRL_MeasJob));
    GUI::ComboLineCtrlC* scans = GetComboLineCtrl(CTRL_Scans);
    if (!QTN_ASSERT(line && scans)) return;
    ABL::JobHelperC job;
    const ODM::DbDatabaseInfoC* info = line->GetJobBox()->GetSelectedDbInfo();
    if (info && job.Open(*info, line->GetJobBox()->GetSelectedDevice()))
      scans->GetIntInputCtrl()->SetValue(ODM::DbScanExtentC(*job.GetDatabase()).Count());
  }
  OBS::ObserverC m_onJob{[this](int, int) { ShowScanCount(); }};  // a key of the user may measure one
};

class CloudDumpControllerC : public EXP::BaseControllerC {
 public:
  void OnInitController() override {
    BaseControllerC::OnInitController();
    RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
    RemoveFunctionKey(GUI::SHFK4);  // it chooses points
  }

  std::unique_ptr<EXP::BaseDialogC> CreateMainDialog() override { return std::make_unique<CloudDumpDialogC>(); }
  std::unique_ptr<EXP::BaseConfigControllerC> CreateConfigController() override {
    return std::make_unique<EXP::BaseConfigControllerC>(GetBaseModel()->GetConfigModel());
  }
  std::unique_ptr<EXP::BaseConverterC> CreateConverter() override {
    return std::make_unique<PTSConverterC>(GetExportConfig());
  }

  bool PrepareOutput() override {
    GetBaseModel()->SetOutputFileName(L"PTS");  // the folder of the files
    return BaseControllerC::PrepareOutput();
  }

  // The converter asks for each file that exists.
  bool CheckExportPreconditions() override {
    const EXP::BaseModelC& model = *GetBaseModel();
    if (model.GetJobDataBaseInfo().IsEmpty()) return BaseControllerC::CheckExportPreconditions();
    ABL::JobHelperC job;
    bool hasScans = !job.Open(model.GetJobDataBaseInfo(), model.GetJobDataBaseDevice());  // the run tells that
    if (!hasScans)
      for (const auto& scan : ODM::DbScanExtentC(*job.GetDatabase()).Select())
        hasScans |= !scan->GetScanDataFileName().IsEmpty();  // else defined, not measured
    if (!hasScans) {
      GUI::ShowInfo(Text(M_PTS_NO_SCANS));
      return false;
    }
    if (model.GetJobDataBaseDevice() != ABL::AppSystemInfoC::eLocalMemory ||
        model.GetExportDevice() != ABL::AppSystemInfoC::eLocalMemory)
      GUI::ShowInfo(HostText(HOST_KeepDevice));
    return true;
  }

  bool SetupExportConfig() override {
    if (!BaseControllerC::SetupExportConfig()) return false;
    auto* converter = dynamic_cast<PTSConverterC*>(GetConverter());
    if (!QTN_ASSERT(converter)) return false;
    converter->ChooseScans();
    return true;
  }

  StringC GetFailureText(EXP::ResultT result) override {
    return result == EXP::RC_NoSpace ? Text(M_PTS_NOT_ENOUGH_MEMORY) : StringC();
  }
};

// Exports the scans of a job as point clouds, a text file each.
using ApplicationC = EXP::ApplicationT<CloudDumpModelC, CloudDumpControllerC>;
}

BRANN_APP(PTS::ApplicationC, 14063, "PTS_CloudDump")
