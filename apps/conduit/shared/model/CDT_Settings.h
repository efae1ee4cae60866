#pragma once
#include "CDT_Texts.h"
#include "app/AppConfig.h"
#include "geometry/Mat.h"
#include "inventory/rules/ATY_Codelist.h"

// Seen by the sensor modules.
#define CDT_API __attribute__((visibility("default")))

namespace CDT {
// What the parts of a pipeline are called in a code list.
enum CodeMappingIdT {
  CMI_JOINT,
  CMI_JOINT_LENGTH,
  CMI_WELD,
  CMI_WELD_LOCATION,
  CMI_WELD_JOINT_BEHIND,
  CMI_WELD_JOINT_AHEAD,
  CMI_WELD_DEPTH_OF_COVER,
  CMI_FIELD_BEND,
  CMI_MANUFACTURED_BEND,
  CMI_BEND_POINT,
  CMI_BEND_POINT_BEND_ID,
  CMI_LOOSE_END,
  CMI_LOOSE_END_LOCATION,
  CMI_LOOSE_END_JOINT_ID,
  CMI_PUP,
  CMI_GROUND_POINT,
  CMI_INTERSECTION,
  CMI_INTERSECTION_ANGLE,
  CMI_INTERSECTION_VERTICAL_SEPARATION,
  CMI_LAST_PLUS_ONE
};

struct FeatureS {
  const wchar_t* name;  // in rules files
  int code;             // of an attribute: the feature whose code has it. -1: this is a code itself

  enum ValueT { Any, Real, Text } value;

  int caption;  // on the page; 0: not there
};
const FeatureS& GetFeature(int id);

// Which code or attribute of the code list stands for a feature.
class CodeMappingC {
 public:
  const StringC& GetCodelistName(int id) const;  // "": not mapped
  void SetCodelistName(int id, const StringC&);  // the word for "none" too: not mapped
  bool IsDefined(int id) const;                  // of an attribute: its code as well
  bool Is(int id, const StringC& name) const;    // mapped to this code or attribute
  bool IsOneOf(std::initializer_list<int> ids, const StringC& name) const;
  // The mapping "Pipeline" of a rules file, when it has one; then the user only looks at it.
  void Take(const ATY::CodeRulesS&);
  bool IsFromRules() const;
  // Against the code list of the job, as which names are written then. False: the user has been told what does not fit.
  bool Check(ODM::DbDatabaseC& job);

 private:
  std::array<StringC, CMI_LAST_PLUS_ONE> m_names;
  bool m_isFromRules = false;
};

// The rules of the survey, for both instruments. Lengths in metres.
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  enum TYPE_CoverReferenceT { CR_LastGroundPoint = 1, CR_NearestGroundPoint, CR_FixedPoint, CR_Dtm };
  enum TYPE_PupIdSuffix { PIS_Digits = 1, PIS_Letters };

  bool PromptForPUP = true;
  double PUPLengthLimit = 0.2;
  bool CheckWeldAdjacentJointsLength = true;
  double WeldAdjacentJointsLengthLimit = 0.05;
  MAT::DistanceKindT WeldAdjacentJointsLengthType = MAT::DK_Ground;
  bool ComputeDepthOfCover = true;
  TYPE_CoverReferenceT CoverReference = CR_LastGroundPoint;
  double CoverHzDistanceLimit = 5;
  StringC FixedHeightPoint;  // as text of a kept point
  bool CheckWeldDepthOfCover = true;
  double WeldDepthLimit = 1.5;
  TYPE_PupIdSuffix PUPIdSuffix = PIS_Digits;
  bool CheckWeldReferenceLineOffset = false;
  double WeldReferenceLineOffsetLimit = 0.2;

 protected:
  bool CanRead(unsigned version) const override;
};
}
