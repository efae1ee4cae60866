#pragma once
#include "LYT_Texts.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "measure/SurveyModel.h"
#include "model/LYT_Model.h"

// What the user says of the point that he has just stored. Each closes with EC_KEY_CONT once the settings have it.
namespace LYT {
// "OFFSET H12": what follows the note, after a blank, is a code.
StringC MakeOffsetNote(const ConfigModelC&);
StringC MakeLineWidthNote(const ConfigModelC&);  // "2.000 m H12"

// A page for a note that may end with a code of the working job.
class NoteControllerC : public GUI::ControllerC {
 public:
  void OnF1Pressed() override;

 protected:
  NoteControllerC(TextTokenT title, ConfigModelC&);
  // After the lines of the page itself.
  void AddCodeLines(bool isUsed, const StringC& code);
  StringC GetCode() const;  // empty: none
  bool HasCode() const { return m_useCode->IsChecked(); }
  virtual void UpdateConfig(ConfigModelC&) = 0;
  virtual StringC GetNote() const = 0;  // as entered, without the code

  GUI::StandardDialogC* m_page;

 private:
  void OnCodeToggled(int, int);
  ConfigModelC& m_config;
  Ptr<ABL::CommonSurveyModelC> m_codes{new ABL::CommonSurveyModelC};
  GUI::CheckBoxCtrlC* m_useCode = nullptr;
  GUI::ComboLineCtrlC* m_code = nullptr;
  OBS::ObserverC m_onToggled{this, &NoteControllerC::OnCodeToggled};
};

// Why a point does not stand where it should.
class OffsettingAnnotationControllerC : public NoteControllerC {
 public:
  explicit OffsettingAnnotationControllerC(ConfigModelC&);

 protected:
  void UpdateConfig(ConfigModelC&) override;
  StringC GetNote() const override;

 private:
  GUI::ComboLineCtrlC* m_text;
};

// How wide the line is cut that leads here. The reminder opens it.
class DefaultLineWidthControllerC : public NoteControllerC {
 public:
  explicit DefaultLineWidthControllerC(ConfigModelC&);

 protected:
  void UpdateConfig(ConfigModelC&) override;
  StringC GetNote() const override;

 private:
  GUI::ComboLineCtrlC* m_width;
};

// Turns the track at the design point by an angle.
class AzimuthCorrectionControllerC : public GUI::ControllerC {
 public:
  explicit AzimuthCorrectionControllerC(ShotLayoutModelC&);
  void OnF1Pressed() override;

 private:
  GUI::ComboLineCtrlC* AddAngle(int id, TextTokenT caption, int kind, double value);
  void Recompute(int, int);
  ShotLayoutModelC& m_model;
  GUI::StandardDialogC* m_page;
  double m_azimuth;  // without the correction
  GUI::ComboLineCtrlC *m_correction, *m_corrected;
  OBS::ObserverC m_onEdited{this, &AzimuthCorrectionControllerC::Recompute};
};
}
