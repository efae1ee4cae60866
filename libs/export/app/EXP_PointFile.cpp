#include "export/app/EXP_PointFile.h"

namespace EXP {
namespace {
constexpr int NAME = 1, VERSION = 1;

class ModelC : public BaseModelC {
 public:
  ModelC(int appId, const StringC& extension) : m_appId(appId), m_extension(extension) {
    SetConfigModel(new BaseConfigModelC(appId, VERSION, NAME, EF_Points));
  }
  StringC GetFileExtension() const override { return m_extension; }
  unsigned GetApplicationId() const override { return unsigned(m_appId); }

 private:
  const int m_appId;
  const StringC m_extension;
};

class DialogC : public BaseDialogC {
 public:
  void OnInitDialog() override {
    BaseDialogC::OnInitDialog();
    AddUsualLines(NAME);
  }
};

class ConverterC : public BaseConverterC {
 public:
  ConverterC(BaseConfigC& config, PointFileC& app) : BaseConverterC(config), m_app(app) {}

 protected:
  ResultT ExportData() override {
    IO::StreamWriterC file(StringC::FromPath(NewFile()), true, false);  // a mark would stand in the first number
    file.Create();
    m_file = &file;
    const ResultT result = BaseConverterC::ExportData();
    if (result == RC_Ok) file.Close();
    return result;
  }
  bool WritePoint(const GMP::Point3DC& place, const ODM::DbTechnicalPointRefC&) override {
    m_app.WritePoint(*m_file, GetPresentPointId(), place);
    m_roExportConfig.GetDataInfo().AddPoint();
    return true;
  }
  bool WriteLine(const ODM::DbFeatureRefC&) override { return false; }
  bool WriteArea(const ODM::DbFeatureRefC&) override { return false; }

 private:
  PointFileC& m_app;
  IO::StreamWriterC* m_file = nullptr;  // during a run
};

class ControllerC : public BaseControllerC {
 public:
  explicit ControllerC(PointFileC& app) : m_app(app) {}
  void OnInitController() override {
    BaseControllerC::OnInitController();
    RemoveFunctionKey(GUI::SHFK1);  // there is nothing to set
  }
  std::unique_ptr<BaseDialogC> CreateMainDialog() override { return std::make_unique<DialogC>(); }
  std::unique_ptr<BaseConfigControllerC> CreateConfigController() override { return nullptr; }
  std::unique_ptr<BaseConverterC> CreateConverter() override {
    return std::make_unique<ConverterC>(GetExportConfig(), m_app);
  }

 private:
  PointFileC& m_app;
};
}

PointFileC::PointFileC(int appId, const StringC& extension) : m_appId(appId), m_extension(extension) {}
Ptr<BaseModelC> PointFileC::CreateModel() { return new ModelC(m_appId, m_extension); }
std::unique_ptr<BaseControllerC> PointFileC::CreateController() { return std::make_unique<ControllerC>(*this); }
}
