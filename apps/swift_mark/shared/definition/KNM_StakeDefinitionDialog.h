#pragma once
#include "app/Jobs.h"
#include "commands/KNM_CommandLines.h"
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "model/KNM_Model.h"

namespace KNM {
// What is to be staked: the job with the design, points or a line in it, and where the heights come from.
class StakeDefinitionDialogC : public GUI::StandardDialogC {
 public:
  explicit StakeDefinitionDialogC(SwiftMarkModelC&);

  void AddHeightLine(std::unique_ptr<GUI::ComboLineCtrlC>);  // of the reflector or the antenna

  void OnInitDialog() override;
  void OnDialogActivated() override;
  void RefreshControls() override;
  void UpdateData() override;
  void OnChildFocusGot(int ctrlId) override;

  // Checks the input and makes the reference of it. False: the user knows why, and stands on the line.
  bool Validate();
  void ShowPointId();            // the model's
  void SetChainage(bool toEnd);  // to an end of the line
  void SetKeys();                // that belong to the line with the focus
  void ResetCommands();          // points or units may have changed
  bool HasPointFocus() const;    // F3 may choose a point of the job

 private:
  enum LineT {
    L_Job = 1,
    L_Type,
    L_PointId,
    L_PointRange,
    L_Line,
    L_Arc,
    L_StoredLine,
    L_StartChainage,
    L_Chainage,
    L_Follows,
    L_Offset,
    L_ByDirection,
    L_Azimuth,
    L_Distance,
    L_Height,
    L_DtmJob,
    L_UserHeight,
    L_Slope,
    L_HeightOffset
  };

  template <class T>
  T* Add(std::unique_ptr<T>, int id, TextTokenT caption);
  GUI::ComboLineCtrlC* AddInput(int kind, int id, TextTokenT caption);
  template <class T>
  void AddCommand(T*&, int id, TextTokenT caption);
  void CreateJobLines();  // the lines that choose in the stake data job
  void OnLine(int event, int id);
  void OnConfig(int event, int);
  void TakeJob();
  void UseJob(const JobChoiceS&);  // {}: the working job
  void ShowLines();                // those that belong to the choices
  void FillHeights();
  StringC GetTypedId() const;
  void FindTypedPoint();
  void ShowDistanceKind();
  TYPE_ReferenceType GetType() const;
  TYPE_HeightToUseT GetHeight() const;
  double GetReferenceLength(bool& isInfinite);  // of the line on the page; NaN: there is none
  bool Refuse(GUI::CtrlC*, int number, const StringC&);
  std::vector<uint32_t> GetRange() const;
  bool ValidatePoint();
  bool ValidateReference();
  bool CheckCommand(CommandParserCtrlC*);
  bool CheckCommands();
  std::vector<CommandParserCtrlC*> GetCommandLines() const;

  SwiftMarkModelC& m_model;
  ODM::DbTechnicalPointRefC m_typedPoint;
  ABL::JobComboLineC *m_job = nullptr, *m_dtmJob = nullptr;
  GUI::ComboLineCtrlC *m_type = nullptr, *m_pointId = nullptr, *m_startChainage = nullptr, *m_chainage = nullptr,
                      *m_follows = nullptr, *m_offset = nullptr, *m_height = nullptr, *m_userHeight = nullptr,
                      *m_heightOffset = nullptr, *m_sensorHeight = nullptr;
  GTK::GtkReferenceComboLineC* m_storedLine = nullptr;
  GUI::CheckBoxCtrlC* m_byDirection = nullptr;
  PointRangeCommandCtrlC* m_pointRange = nullptr;
  LineCommandCtrlC* m_line = nullptr;
  ArcCommandCtrlC* m_arc = nullptr;
  AzimuthCommandCtrlC* m_azimuth = nullptr;
  DistanceCommandCtrlC* m_distance = nullptr;
  SlopeCommandCtrlC* m_slope = nullptr;
  OBS::ObserverC m_onLine{this, &StakeDefinitionDialogC::OnLine}, m_onConfig{this, &StakeDefinitionDialogC::OnConfig},
      m_onUnits{[this](int, int) { ResetCommands(); }};
};
}
