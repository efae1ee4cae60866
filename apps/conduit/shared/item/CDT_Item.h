#pragma once
#include "inventory/item/ATY_Item.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// The item page of the library, which knows the parts of a pipeline: their lines are filled as far as the survey knows
// the values.
class ItemDialogC : public ATY::ItemDialogC {
 public:
  using LineT = ATY::CodeAttributeCombolineC;
  // coverOf: the survey knows the depth of cover there, also when the item comes later.
  ItemDialogC(PipelineModelC&, ATY::ItemUseT, ABL::SurveyModelC*, const PointT& surveyed, const PointT& coverOf);
  LineT* GetLine(int feature) const;  // null: not mapped, or the code has it not
  StringC GetText(int feature) const;
  double GetLength(int feature) const;  // NaN: none
  void SetLength(int feature, double);
  bool IsFeature(int feature) const;  // of the code that is chosen
  StringC GetLocation() const;
  void ShowCover();               // as the survey knows it
  void FollowChain();             // that was corrected in front: the proposed pipe, not a typed one
  void FillLast();                // what the survey knows stays
  LineT* GetJointIdLine() const;  // that has the focus: the id of a pipe. Null: none
  void OnChildFocusGot(int ctrlId) override;
  bool TakeOtherId(const StringC&) override;  // into the id of a pipe that has the focus

 protected:
  void OnLinesChanged() override;
  void OnValuesShown() override;

 private:
  void Preset(int feature, const StringC& text);
  void ShowKeys();
  PipelineModelC& m_model;
  PointT m_surveyed;  // null: nothing is known beside the item itself
  PointT m_coverOf;
  StringC m_proposed;  // pipe
  int m_focus = 0;
};

// An item of the pipeline: checked against the chain, the line and the ground before it is stored. Closes with
// EC_KEY_CONT when it is, with the pipes that the user has changed by it and their rests.
class ItemControllerC : public ATY::ItemControllerC {
 public:
  ItemControllerC(PipelineModelC&, ATY::ItemUseT, const PointT&, ABL::SurveyModelC* = nullptr);
  ~ItemControllerC() override;
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;    // the pipe whose id has the focus
  void OnSHF2Pressed() override;  // measures the length of a pipe
  void OnSHF3Pressed() override;  // cuts a rest off

 protected:
  std::unique_ptr<ATY::ItemDialogC> CreateItemDialog() override;
  bool CheckItem(const ATY::ItemDataS&) override;
  bool StoreMore(const PointT&, const ATY::ItemDataS&) override;
  void BeginNextFrom(const ATY::ItemDataS&) override;
  void OnItemStored(const ATY::ItemDataS& before, const ATY::ItemDataS& now) override;

 private:
  enum ControllerT { CTL_Piece = 10, CTL_Details, CTL_Measure, CTL_Cut };

  // A pipe beside the weld that gets another length.
  struct UpdateS {
    JointC joint;
    double length;
  };

  ItemDialogC& GetPipeDialog() const;
  bool IsSurvey() const { return m_use == ATY::IU_AfterStore; }
  bool IsBendPoint() const;
  bool CheckCover();
  bool CheckOffset();
  WeldS GetShownWeld() const;
  bool CheckJoints();
  bool CheckJoint(const StringC& itemId, bool isBehind);
  bool OpenPiece(std::unique_ptr<GUI::ControllerC>);
  void OpenNextPiece();
  void TellWeldsOfFormerId(const ATY::ItemDataS& before, const ATY::ItemDataS& now);

  PipelineModelC& m_model;
  double m_lengthBefore = GMP::NaN();  // length of the pipe before the user changed it
  StringC m_formerId;
  int m_coverReference = m_model.GetConfigModel().CoverReference;
  std::vector<UpdateS> m_updates;
  std::vector<std::function<bool()>> m_pieces;  // after the store. Each opens a page, or answers false
};

// ---- Items that get a point of their own at the place of another one

// The rest of a cut pipe, with the pipe's values and free ids. length: the user may not change it. NaN: he types it,
// and the pipe becomes shorter by as much in the same write. shown: the pipe as a page has it; null: as it is stored.
std::unique_ptr<GUI::ControllerC> CreatePup(PipelineModelC&, ABL::SurveyModelC*, const PointT& place,
                                            const JointC& joint, double length, const ATY::ItemDataS* shown = nullptr);
// A pipe that only the data file has so far.
std::unique_ptr<GUI::ControllerC> CreateJointItem(PipelineModelC&, ABL::SurveyModelC*, const PointT& place,
                                                  const JointC& joint, double length);
// The bend that is being measured, at its last point; hasOwnPoint: else that point itself gets the item. Stored, it
// takes the place of the item that had its id. Null, after a message: no point is there yet.
std::unique_ptr<ATY::ItemControllerC> CreateBendItem(PipelineModelC&, ABL::SurveyModelC*, bool hasOwnPoint);

// ---- Further pages

// All of a known item, to look at. Null, after a message: there is none.
std::unique_ptr<GUI::ControllerC> CreateItemDetails(PipelineModelC&, const StringC& itemId);
// Asks which item is bent. Closes with EC_KEY_CONT when a bend has begun.
std::unique_ptr<GUI::ControllerC> CreateBendItemId(PipelineModelC&, ABL::SurveyModelC&);
// Measures with the laser meter on the controller.
class MeasureLengthControllerC : public GUI::ControllerC {
 public:
  MeasureLengthControllerC();
  ~MeasureLengthControllerC() override;
  static bool IsPossible();
  double GetLength() const;  // from the back of the controller to the target; NaN: none
  void OnControllerActivated() override;
  void OnF2Pressed() override;

 private:
  void OnData(int error, int);
  struct MeterS;
  std::unique_ptr<MeterS> m;
  double m_length = GMP::NaN();
  OBS::ObserverC m_onData{this, &MeasureLengthControllerC::OnData};
};
}
