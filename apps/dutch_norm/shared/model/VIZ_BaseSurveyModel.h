#pragma once
#include "VIZ_Api.h"
#include "config/VIZ_Config.h"
#include "measure/IdGenerator.h"

namespace VIZ {
// What a point does to the line or area that is being measured. The numbers stand in jobs and in the exchange files.
enum LineCodeT : int16_t {
  LC_Begin = 1,
  LC_Continue,
  LC_Spline,         // as LC_Continue
  LC_Arc,            // lies on an arc from the point before to the next one
  LC_Rectangle,      // of an area
  LC_Parallelogram,  // likewise
  LC_Point,          // has no part in it
  LC_Close,          // its last point
  LC_None            // as LC_Point
};

// Where the point lies as seen from the prism, for somebody who stands at the instrument.
enum OffsetT { OT_None, OT_Farther, OT_Nearer, OT_Left, OT_Right, OT_Above, OT_Below };

// What both surveys and the hidden points have in common: codes, the offset of the next point.
class VIZ_API BaseSurveyModelC : public GUI::ModelC {
 public:
  BaseSurveyModelC(Ptr<ConfigModelC>, Ptr<ABL::SurveyModelC> tps, Ptr<ABL::SurveyModelC> gps);
  ~BaseSurveyModelC() override;
  ConfigModelC* GetConfigModel() const;
  ABL::SurveyModelC* GetTpsSurveyModel() const;
  ABL::SurveyModelC* GetGpsSurveyModel() const;
  ABL::SurveyModelC* GetActiveSurveyModel() const;  // of the instrument in use

  // ---- The table of class codes

  struct ClassCodeT {
    StringC code, description, kind;  // kind "P": for points, "L": for lines
  };
  static constexpr const wchar_t* CODE_TABLE = L"VIZ1878C.TBL";
  // From the folder Data of the job's device, else of the internal memory. False: there is no such file.
  bool ReadCodeFile();
  const std::vector<ClassCodeT>& GetClassCodes() const;
  const ClassCodeT* SearchClassCode(const StringC&) const;  // null: none
  // The class code of the next points. One for points alone takes them out of the line.
  const StringC& GetClassCode() const;
  void ChooseClassCode(const StringC&);
  void KeepClassCode() const;  // for the next start, also after a power cut

  // ---- Line code of the next point

  LineCodeT GetLineCode() const;
  void SetLineCode(LineCodeT);
  void SelectNextLineCode(LineCodeT stored);  // what usually follows

  // ---- Offset of the next point

  bool IsUseOffsets() const;
  void SetUseOffsets(bool);
  OffsetT GetOffsetType() const;
  void SetOffsetType(OffsetT);
  double GetOffset() const;
  void SetOffset(double metres);

  // ---- For the parts of this app

  // Codes of a job by their names, as far as they were looked up.
  std::unordered_map<StringC, ODM::DbCodeDescriptorRefC>& GetKnownCodes();

 private:
  struct StateS;
  std::unique_ptr<StateS> m_state;
};

StringC VIZ_API GetDescription(LineCodeT);
}
