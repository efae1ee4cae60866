#pragma once
#include "base/Archive.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "job/Database.h"
#include "records/Version.h"

namespace ABL {
// without user interface; MapMeridian, PolarLiveFeed
class AppConfigBaseC : public UTL::RefCounterC {
 public:
  AppConfigBaseC(int key, int appId, int version);
  // open the archive, call the hooks, commit
  virtual bool Load();
  virtual bool Store();

 protected:
  virtual void ReadArchive(CPI::ArchiveC*);
  virtual bool MigrateArchive(CPI::ArchiveC*, unsigned from);
  virtual void WriteArchive(CPI::ArchiveC*);

 private:
  int m_key, m_appId, m_version;
};

// 30 apps derive from it; counted
class AppConfigModelC : public GUI::GModelC {
 public:
  AppConfigModelC();
  static bool ReadAppVersion(int appId, SDI::VersionC& version);
  // identity, set by the app's constructor or its controller
  // apps use 0 to 17; TPS 1 and GNSS 2 where an app has both
  void SetArchiveKey(int);
  int GetArchiveKey() const;
  // the latter: of the data last read
  void SetArchiveVersion(unsigned);
  unsigned GetArchiveVersion() const;
  unsigned GetStoredVersion() const;
  void SetApplicationId(int);
  int GetApplicationId() const;
  virtual void SetCaption(const StringC&);
  void SetName(const StringC&);
  // kept, shown in the log only
  void SetSensorKind(int);
  void SetReleaseDate(double);
  // state
  bool IsConfigLoaded() const;
  virtual bool IsChanged() const;
  virtual void SetChanged(bool);
  // kept for the app by the base, in an archive of their own
  virtual void SetWriteLog(int);
  virtual void SetLogFile(const StringC&);
  virtual void SetLogFormat(const StringC&);
  int GetWriteLog() const;
  StringC GetLogFile() const;
  StringC GetLogFormat() const;
  virtual void SetDisplayMask(const StringC&);
  StringC GetDisplayMask() const;

 private:
  friend class AppConfigControllerC;
  int m_key = -1, m_appId = 0, m_sensorKind = 0, m_writeLog = 0;
  unsigned m_version = 0, m_storedVersion = 0;
  bool m_isLoaded = false, m_isChanged = false;
  double m_releaseDate = 0;
  StringC m_caption, m_name, m_logFile, m_logFormat, m_displayMask;
};
}

namespace ABL {
class AppConfigControllerC : public GUI::TabbedControllerC {
 public:
  explicit AppConfigControllerC(int appId = 0);
  AppConfigControllerC(GUI::ApplicationC*, int appId = 0);
  AppConfigControllerC(GUI::ControllerC*, int appId = 0);
  bool SetModel(GUI::ModelC*) override;  // false unless an AppConfigModelC
  virtual bool LoadConfigData();
  virtual bool StoreConfigData();

 protected:
  virtual void UpdateModel(unsigned key, CPI::ArchiveC*);  // archive -> model; null archive: factory defaults
  virtual bool UpdateModelMigrated(unsigned key, CPI::ArchiveC*, unsigned from, unsigned to);
  virtual void ReadModel(unsigned key, CPI::ArchiveC*);  // model -> archive
  // for constructors: takes the model, reads its settings unless that was done, sets the keys; the pages
  // are the app's
  bool Open(AppConfigModelC*, const StringC& title);
  void OnF1Pressed() override;  // validate the pages, UpdateData on each, StoreConfigData, Close(1)
  void OnUserEvent(int event, int ctrlId) override;
  void OnControllerActivated() override;  // shows the model's items on the pages

 public:
  void OnTabChange(int newPage, int oldPage) override;

 private:
  std::set<const GUI::BaseDialogC*> m_shown;  // pages that the user has seen: only these can hold input
  AppConfigModelC* GetConfig() const;
  void LoadCommon(AppConfigModelC&);
  bool StoreCommon(const AppConfigModelC&);
};
}

namespace ABL {
// page of the configuration, caption text 5808 or 4688
class AppConfigLogPageC : public GUI::StandardDialogC {
 public:
  explicit AppConfigLogPageC(AppConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  // three lines: write log yes/no, file, format; bound to the model's log values
  Ptr<AppConfigModelC> m_config;
  GUI::CheckBoxCtrlC* m_write;
  GUI::ComboLineCtrlC *m_file, *m_format;
};

struct AppLogWriterC {
  static bool Write(const AppConfigModelC&, ODM::DbDatabaseC*, const ODM::DbApplicationRefC&);
};
}
