#include "export/dxf/DXF_Business.h"

#include "EXP_Texts.h"
#include "app/JobHelper.h"
#include "brannlib/files/IO_Files.h"
#include "export/dxf/EXP_DxfConverter.h"

namespace DXF {
namespace {
constexpr float SMALLEST_SYMBOL = 0.01f;  // metres; from here on a size counts as set
}

DxfBusiness::DxfBusiness() = default;
DxfBusiness::DxfBusiness(const DxfBusiness&) = default;
DxfBusiness::~DxfBusiness() = default;
DxfBusiness& DxfBusiness::operator=(const DxfBusiness&) = default;
DxfBusinessConfig& DxfBusiness::GetConfig() { return m_config; }

bool DxfBusiness::Export(const StringC& path) {
  const StringC name = IO::Path::GetFileName(path), folder = IO::Path::GetDirectoryName(path);
  if (name.IsEmpty()) return false;
  ABL::JobHelperC job;
  EXP::DxfConfigModelC settings;  // as they come, whatever the user has stored
  EXP::DxfExportConfigC config;
  static_cast<EXP::DxfConfigSharedC&>(config) = settings;
  config.SetApplicationId(EXP::EXP_APP_ID);
  config.SetJobDataBase(job.Open(ABL::JobHelperC::JUT_MeasJob));
  ABL::DMPointFilterSettingC& filter = *settings.GetPointFilterSetting();
  filter.PassOverJobFilter();
  const int32_t every = filter.GetClassMask(), design = SDI::PositionC::ClassToMask(SDI::PositionC::CC_Control);
  std::unordered_set<uint32_t> drawn;  // a peg may have the id of its design: the best position of either
  for (const int32_t classes : {design, every & ~design}) {
    filter.SetClassMask(classes);
    ABL::PointListIteratorC points(config.GetJobDataBase(), filter);
    for (bool more = points.GetItemCount() > 0; more; more = points.Advance())
      drawn.insert(points.GetPointRef().GetUniqueId());
  }
  config.SetOnlyPoints(std::move(drawn));
  filter.SetClassMask(every);
  filter.SetPointMode(ABL::PM_All);
  config.SetPointFilter(filter);
  if (config.GetJobDataBase()) config.SetJobDataBaseInfo(config.GetJobDataBase()->GetInfo());
  config.SetOutputPath(name == path ? StringC::FromPath(std::filesystem::current_path()) : folder);
  config.SetOutputFileName(name);
  for (int item = 0; item <= EXP::E_EXP_LastItem; ++item) config.SetExportItem(item, item <= EXP::E_EXP_Areas);
  config.SetPointSymbols(true);
  config.SetLabelMask(EXP::LK_PointId | EXP::LK_Height | EXP::LK_PointCode);
  if (m_config.m_fSymbolSize > SMALLEST_SYMBOL) config.SetSymbolSize(m_config.m_fSymbolSize);

  EXP::ExportProgress progress(EXP::EXP_APP_ID);
  EXP::DxfConverterC converter(config);
  converter.SetProgressListener(&progress);
  return converter.Convert() == EXP::RC_Ok;
}
}
