#pragma once
#include "app/Jobs.h"
#include "gtk/GTK_FileComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/LYT_Model.h"
#include "zones/LYT_ZoneSource.h"

namespace LYT {
// Where the zones come from, and how many there are.
class SelectZoneFileDialogC : public GUI::StandardDialogC {
 public:
  explicit SelectZoneFileDialogC(ConfigModelC&);
  ZoneFileTypeT GetZoneFileType() const;
  bool IsNoneSelected() const;
  ZoneResultT ReadSource(ZoneSourceS&);
  std::optional<ZoneJobT> GetJob() const;  // none: the zones come from a file
  void OnInitDialog() override;
  void KeepChoice();  // for the next run

 private:
  void OnTypeChanged(int event, int);
  void OnFileChanged(int event, int);
  void ShowSource(const ZoneSourceS*);  // null: nothing that can be used
  GTK::GtkFileComboLineC* AddFileLine(int id, const wchar_t* extension, const wchar_t* set);
  GTK::GtkFileComboLineC* GetFileLine() const;  // null: a job is chosen
  ConfigModelC& m_config;
  GUI::ComboLineCtrlC* m_pZoneFileType;
  GTK::GtkFileComboLineC *m_shapefile, *m_zoneList;
  ABL::JobComboLineC* m_job;
  GUI::ComboLineCtrlC *m_count, *m_pDescriptionCombo1, *m_pDescriptionCombo2;
  GUI::TextCtrlC* m_noFiles;  // says where they are looked for
  OBS::ObserverC m_onType{this, &SelectZoneFileDialogC::OnTypeChanged};
  OBS::ObserverC m_onFile{this, &SelectZoneFileDialogC::OnFileChanged};
};

class SelectZoneFileControllerC : public GUI::ControllerC {
 public:
  explicit SelectZoneFileControllerC(ShotLayoutModelC&);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // shows the zones

 private:
  bool CanConvert();  // tells the user when not
  bool LoadZones(bool withList);
  ShotLayoutModelC& m_model;
  SelectZoneFileDialogC* m_pZonesDialog;
};
}
