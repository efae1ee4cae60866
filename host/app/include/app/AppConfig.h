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
// Settings without a screen and without names: the hooks read and write the archive.
class AppConfigBaseC : public UTL::RefCounterC {
 public:
  AppConfigBaseC(int key, int appId, int version);
  virtual bool Load();
  virtual bool Store();  // false: nothing is stored

 protected:
  virtual void ReadArchive(CPI::ArchiveC*);                    // null: the defaults
  virtual bool MigrateArchive(CPI::ArchiveC*, unsigned from);  // of a newer version; false: the defaults
  virtual void WriteArchive(CPI::ArchiveC*);

 private:
  int m_key, m_appId, m_version;
};

// The settings of an app, kept in an archive of its own. The constructor of the app's model says which one, and names
// the members that it keeps:
//
//   ConfigModelC::ConfigModelC() {
//     SetApplicationId(DZH_APP_ID);
//     SetArchiveKey(0);
//     SetArchiveVersion(1);
//     Keep(Method, METHOD_First, METHOD_Last);
//     Keep(Tolerance, 0.001, 100);
//   }
class AppConfigModelC : public GUI::GModelC {
 public:
  AppConfigModelC();
  static bool ReadAppVersion(int appId, SDI::VersionC& version);

  // ---- Which archive

  // An app numbers its archives from 0. TPS 1 and GNSS 2 where it has both.
  void SetArchiveKey(int);
  int GetArchiveKey() const;
  void SetArchiveVersion(unsigned);
  unsigned GetArchiveVersion() const;
  unsigned GetStoredVersion() const;  // of the data last read
  void SetApplicationId(int);
  int GetApplicationId() const;

  // ---- Reading and storing without a screen

  // Nothing stored: the defaults. Opening the settings screen does it too unless it was done before.
  void Load();
  // False: nothing is stored, and the user is told.
  bool Store();
  bool IsConfigLoaded() const;
  virtual bool IsChanged() const;
  virtual void SetChanged(bool);

  // ---- Kept, shown in the log only

  virtual void SetCaption(const StringC&);
  void SetName(const StringC&);
  void SetSensorKind(int);
  void SetReleaseDate(double);

  // ---- Kept for the app by the base, in an archive of their own

  virtual void SetWriteLog(int);
  int GetWriteLog() const;
  virtual void SetLogFile(const StringC&);
  StringC GetLogFile() const;
  virtual void SetLogFormat(const StringC&);
  StringC GetLogFormat() const;
  virtual void SetDisplayMask(const StringC&);
  StringC GetDisplayMask() const;

 protected:
  // Names a member that the archive holds, in this order. What it holds now is its default: it comes back when nothing
  // is stored, or a value outside the range.
  template <class T>
  void Keep(T& value, std::type_identity_t<T> low, std::type_identity_t<T> high) {
    KeepValue(value, [=](auto stored) {
      using StoredT = decltype(stored);
      return stored >= StoredT(low) && stored <= StoredT(high);  // NaN is in no range
    });
  }
  // Ticks and texts.
  template <class T>
  void Keep(T& value) {
    KeepValue(value, [](const auto&) { return true; });
  }

  // Forgets what the base classes have named, for an archive with an order of its own.
  void KeepNothing() { m_kept.clear(); }

  // More than one value: a list. A null archive asks for the defaults.
  void Keep(std::function<void(CPI::ArchiveC*)> read, std::function<void(CPI::ArchiveC&)> write);

  // Hook: may a record of this version be read? Base: of the present one alone, else the defaults hold. A value that is
  // kept after all others needs no new version, for a shorter record leaves its default.
  virtual bool CanRead(unsigned version) const;

 private:
  friend class AppConfigControllerC;

  using ReadT = std::function<void(CPI::ArchiveC*)>;
  using MigrateT = std::function<bool(CPI::ArchiveC*)>;  // a record of another version; false: it cannot be used
  using WriteT = std::function<void(CPI::ArchiveC&)>;
  struct KeptS {
    ReadT read;
    WriteT write;
  };

  template <class T, class TestT>
  void KeepValue(T& value, TestT isValid) {
    using StoredT =
        typename std::conditional_t<std::is_enum_v<T>, std::type_identity<int>, std::type_identity<T>>::type;
    const auto read = [&value, isValid, standard = value](CPI::ArchiveC* archive) {
      StoredT stored{};
      value = archive && archive->Read(stored) && isValid(stored) ? T(stored) : standard;
    };
    Keep(read, [&value](CPI::ArchiveC& archive) { archive.Write(StoredT(value)); });
  }

  void Load(const ReadT&, const MigrateT&);
  bool Store(const WriteT&);
  void ReadArchive(CPI::ArchiveC*);
  void WriteArchive(CPI::ArchiveC&) const;
  unsigned GetKey() const;
  void LoadCommon();
  bool StoreCommon() const;

  std::vector<KeptS> m_kept;
  int m_key = -1, m_appId = 0, m_sensorKind = 0, m_writeLog = 0;
  unsigned m_version = 0, m_storedVersion = 0;
  bool m_isLoaded = false, m_isChanged = false;
  double m_releaseDate = 0;
  StringC m_caption, m_name, m_logFile, m_logFormat, m_displayMask;
};

// The settings screen of an app: pages over its AppConfigModelC. F1 checks and takes them, stores and closes; going
// back changes nothing.
//
//   ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(DZH_APP_ID) {
//     if (!Open(config, Text(T_DZH_CONFIG))) return;
//     GetTabbedDialog()->AddPage(MakeGeneralPage(*config), Text(TT_DZH_CONFIG_GENERAL));
//   }
class AppConfigControllerC : public GUI::TabbedControllerC {
 public:
  explicit AppConfigControllerC(int appId = 0);

  bool SetModel(GUI::ModelC*) override;  // false unless an AppConfigModelC
  virtual bool LoadConfigData();
  virtual bool StoreConfigData();  // false: nothing is stored, and the user is told

 protected:
  // For constructors: takes the model, reads its settings unless that was done, and sets the keys. The pages are the
  // app's.
  bool Open(AppConfigModelC*, const StringC& title);

  // Hooks of models that keep nothing by name. Beware of the directions: UpdateModel reads the archive, ReadModel
  // writes it. A null archive asks for the defaults. The bases leave all to the model.
  virtual void UpdateModel(unsigned key, CPI::ArchiveC*);
  virtual bool UpdateModelMigrated(unsigned key, CPI::ArchiveC*, unsigned from, unsigned to);
  virtual void ReadModel(unsigned key, CPI::ArchiveC*);

  void OnF1Pressed() override;
  void OnUserEvent(int event, int ctrlId) override;
  void OnControllerActivated() override;  // shows the model's items on the pages

 public:
  void OnTabChange(int newPage, int oldPage) override;

 private:
  std::set<const GUI::BaseDialogC*> m_shown;  // pages that the user has seen: only these can hold input
  AppConfigModelC* GetConfig() const;
};

// The settings page for an app's log: whether it is written, to which file, in which format.
class AppConfigLogPageC : public GUI::StandardDialogC {
 public:
  explicit AppConfigLogPageC(AppConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<AppConfigModelC> m_config;
  GUI::CheckBoxCtrlC* m_write;
  GUI::ComboLineCtrlC *m_file, *m_format;
};

// Appends a record of the app to that log.
struct AppLogWriterC {
  static bool Write(const AppConfigModelC&, ODM::DbDatabaseC*, const ODM::DbApplicationRefC&);
};
}
