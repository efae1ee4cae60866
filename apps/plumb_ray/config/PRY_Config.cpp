#include "config/PRY_Config.h"

#include "PRY_Texts.h"
#include "config/PRY_ConfigPages.h"
#include "gui/TabbedDialog.h"
#include "job/Points.h"

namespace PRY {
namespace {
constexpr unsigned ARCHIVE_KEY = 1;

template <class T>
void ReadInRange(CPI::ArchiveC& archive, T& value, T low, T high) {
  T stored{};
  if (archive.Read(stored) && stored >= low && stored <= high) value = stored;  // NaN is in no range
}
}

AppConfigModel::AppConfigModel() {
  SetApplicationId(PRY_APP_ID);
  SetName(Text(T_PRY_VERTICAL_PLUMB));
  SetCaption(Text(T_PRY_VERTICAL_PLUMB));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
}

StringC AppConfigModel::GetPointId(const StringC& reference) const {
  if (settings.affixType == AFFIX_None) return reference;
  const StringC name = reference.Left(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE - settings.affixName.GetLength());
  return settings.affixType == AFFIX_Prefix ? settings.affixName + name : name + settings.affixName;
}

ConfigControllerC::ConfigControllerC() : AppConfigControllerC(PRY_APP_ID) {
  auto* config = new AppConfigModel;
  if (!QTN_ASSERT(SetModel(config))) return;
  QTN_ASSERT(LoadConfigData());
  SetTitle(HostText(HOST_Settings));
  GetTabbedDialog()->AddPage(std::make_unique<GeneralPage>(config), Text(TT_PRY_GENERAL));
  GetTabbedDialog()->AddPage(std::make_unique<QualityPage>(config), Text(TT_PRY_QUALITY));
  GetTabbedDialog()->AddPage(std::make_unique<LogPage>(config), Text(TT_PRY_LOG));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
}

Ptr<AppConfigModel> ConfigControllerC::GetCfgModel() const { return dynamic_cast<AppConfigModel*>(GetModel()); }

void ConfigControllerC::OnF5Pressed() {
  GetCfgModel()->settings = {};
  GetTabbedDialog()->RefreshControls();
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  auto& config = *GetCfgModel();
  config.settings = {};
  if (key != ARCHIVE_KEY || !archive || config.GetStoredVersion() != config.GetArchiveVersion()) return;
  auto& s = config.settings;
  double interval = s.interval;
  ReadInRange(*archive, interval, double(SHORTEST_INTERVAL), double(LONGEST_INTERVAL));
  s.interval = unsigned(interval);
  archive->Read(s.checkTolerance);
  ReadInRange(*archive, s.tolerance, SMALLEST_TOLERANCE, LARGEST_TOLERANCE);
  archive->Read(s.storeToJob);
  archive->Read(s.twoFaces);
  archive->Read(s.writeLog);
  archive->Read(s.logFile);
  archive->Read(s.sendResults);
  archive->Read(s.port);
  ReadInRange(*archive, s.affixType, int(AFFIX_None), int(AFFIX_Suffix));
  archive->Read(s.affixName);
  s.affixName = s.affixName.Left(LONGEST_AFFIX);
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key != ARCHIVE_KEY || !archive) return;
  const auto& s = GetCfgModel()->settings;
  archive->Write(double(s.interval));
  archive->Write(s.checkTolerance);
  archive->Write(s.tolerance);
  archive->Write(s.storeToJob);
  archive->Write(s.twoFaces);
  archive->Write(s.writeLog);
  archive->Write(s.logFile);
  archive->Write(s.sendResults);
  archive->Write(s.port);
  archive->Write(s.affixType);
  archive->Write(s.affixName);
}
}
