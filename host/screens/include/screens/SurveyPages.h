#pragma once
#include "app/AppConfig.h"
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "map/MapCtrl.h"
#include "measure/MeasResults.h"

namespace ABL {
// up to three user pages for each measuring system
class DisplayMaskSettingsC {
 public:
  static bool IsDefined(int index, int measSys);
  static StringC GetName(int index, int measSys);
  static int Find(const StringC& name, int measSys);
  // SystemStateC sends 4000
  static std::array<int, 16> GetLines(int index, int measSys);
  static bool Store(int index, int measSys, const StringC& name, const std::array<int, 16>&);
};

// a page that shows the lines of one mask
class DisplayMaskDialogC : public GUI::StandardDialogC {
 public:
  DisplayMaskDialogC(int index, SurveyModelC*, int measSys);
  // caption and icon for AddPage
  StringC GetMaskName() const;
  StringC GetImageUrl() const;
  GUI::ComboLineCtrlC* GetPointIdCtrl() const;

 private:
  StringC m_name;
  GUI::ComboLineCtrlC* m_pointId = nullptr;
};

// choice of a mask by name; starts with the model's
class DisplayMaskCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit DisplayMaskCtrlC(AppConfigModelC*);
};
}

namespace ABL {
// on a survey screen: two typed digits choose a code
class QuickCodeHandlerC {
 public:
  QuickCodeHandlerC(SurveyModelC*, GUI::TabbedDialogC*);
  // Activate on every activation of the dialog: it rereads the list
  void Activate();
  bool IsActive() const;
  // true: a complete quick code was typed and set on the survey model; passOn=false: key taken
  bool HandleKey(int key, bool& passOn);

 private:
  bool IsUserTyping() const;
  Ptr<SurveyModelC> m_model;
  GUI::TabbedDialogC* m_dialog;
  std::map<int, StringC> m_codes;
  int m_firstDigit = -1;
  BSS::ClockTimeT m_typedAt{};
};
}

namespace ABL {
enum AutoSurveyFocusMethodT { FM_NotUsed = 0, FM_ZigZag = 1, FM_SameDirection = 2 };  // names of 1 and 2

// the user's switch for the coding page; off at start
struct CodingSettingsC {
  static bool IsOn();
  static void SetOn(bool);
};

// the coding page of a survey: a row of codes for a cross-section, and automatic survey along it
class SkylidDlgHelperC {
 public:
  SkylidDlgHelperC();  // without a page: every question answers false
  SkylidDlgHelperC(SurveyModelC*, GUI::TabbedDialogC*, int tabIndex, const StringC& pauseIcon, const StringC& runIcon);
  bool IsPageAvailable() const;  // the switch is on
  // id, caption (host text 8752) and icon are the caller's
  std::unique_ptr<GUI::BaseDialogC> CreatePage(int measSys, GUI::TabbedDialogC*, GSV::GeospatialViewCtrlC*);
  // told by the survey at each tab change. Only an active page codes and stores
  void SetPageActive(bool);
  bool IsPageActive() const;
  bool IsReady() const;  // the row has codes
  bool IsBusy() const;   // a point is being measured or stored
  bool IsAutoSurvey() const;
  bool StartAutoSurvey(AutoSurveyFocusMethodT);
  void StopAutoSurvey();
  // a row under a name, in `Codes/` of the job's device
  std::unique_ptr<GUI::ControllerC> CreateSaveTemplate();
  std::unique_ptr<GUI::ControllerC> CreateLoadTemplate();
  bool Store(MeasResultsC&, IdGeneratorC&, std::vector<ODM::DbTechnicalPointRefC>& stored,
             std::vector<ODM::DbFeatureRefC>& toEdit);

 private:
  std::shared_ptr<class CodingRowC> m_row;  // null without a page
};
}

namespace ABL {
// code page of a result screen (ObscuredTarget): code, its attributes, annotations
class PointCodePageC {
 public:
  // for AddPage, caption text 5800
  std::unique_ptr<GUI::ControllerC> CreatePage(ODM::DbDatabaseC*, SurveyModelC*);
  void SetCode(const StringC&);  // proposed at the next activation
  // Code, values and annotations of a stored point. Nothing of it counts as a change.
  void Load(const ODM::DbTechnicalPointRefC&);
  // The values that were stored last with the code shown, else its defaults.
  void FillValues(bool lastUsed);
  bool IsChanged() const;
  // False: a mandatory value is missing. Else the survey model has the page's values.
  bool CheckAndStore();
  bool Store(const ODM::DbTechnicalPointRefC&);  // writes the code; inside the caller's transaction

 private:
  class CodePageControllerC* m_page = nullptr;  // the survey screen owns it, as long as this object lives
};
}
