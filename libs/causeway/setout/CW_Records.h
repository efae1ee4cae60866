/*
 * Gives typed access to set-out settings and results that are kept under text keys. Macros turn a
 * name, a key and, for numbers, a unit into a getter and a setter, which end in RecordC or in the
 * text functions it inherits. Header records hold settings and point records hold results; the
 * layer records derive from them, so code that fills the base record can fill a layer record as
 * well. The second DTM and the second line have separate records, which are attached to a point on
 * their own.
 */
#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

// What a set-out leaves in the job. Setters write only what has a value; what was not written reads as 0 or as an empty
// text.
namespace CW::ACS {
// Getter and setter of one field
#define CW_FIELD(N, KEY, UNIT)                    \
  double Get##N() const { return GetValue(KEY); } \
  virtual void Set##N(const RCL::DoubleC& value) { SetValue(KEY, value, ODM::DbVariantC::UNIT); }
// The setter isn't virtual, unlike the one from CW_FIELD, so a derived record can't switch a text
// field off for callers that hold a base reference. An empty text leaves the old one in place.
#define CW_TEXT_FIELD(N, KEY)                     \
  StringC Get##N() const { return GetText(KEY); } \
  void Set##N(const StringC& value) {             \
    if (!value.IsEmpty()) SetText(KEY, value);    \
  }

// Common base that adds number conversion to the generic accessor. The two functions are
// protected, so users go through the named fields and can't mistype a key or a unit.
class RecordC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;

 protected:
  double GetValue(const char* key) const;
  // The unit is one of the U_ constants of ODM::DbVariantC and is stored along with the number.
  void SetValue(const char* key, const RCL::DoubleC&, int unit);
};

// Settings of a set-out: one for each application of the job
class DbHeaderAccessorC : public RecordC {
 public:
  using RecordC::RecordC;
  const char* GetAccessorName() const override { return "CWHeader"; }
  // Member names and keys differ in places, as here, so a key can't be derived from the name.
  // Values already stored are found only by the exact key; changing one makes them read as
  // missing.
  CW_TEXT_FIELD(DtmJobName, "_DTM_JobName")
  CW_TEXT_FIELD(ProjectName, "_ProjectName")
  CW_TEXT_FIELD(RoadJobName, "_RoadJobName")
  CW_TEXT_FIELD(TunnelJobName, "_TunnelJobName")
  CW_TEXT_FIELD(RailJobName, "_RailJobName")
  CW_TEXT_FIELD(CtrlJobName, "_CtrlJobName")
  CW_TEXT_FIELD(LayerName, "_LayerName")
  std::string GetSetoutType() const;
  // Writes whatever text it gets, an empty one included, because it doesn't come from
  // CW_TEXT_FIELD.
  void SetSetoutType(const char*);
};

class DbLayerHeaderAccessorC : public DbHeaderAccessorC {
 public:
  using DbHeaderAccessorC::DbHeaderAccessorC;
  // Has to be overridden again at each level, or the layer record would go by the name of its
  // base.
  const char* GetAccessorName() const override { return "CWLayerHeader"; }
  CW_TEXT_FIELD(LayerTask, "_LayerTask")
  CW_TEXT_FIELD(LeftStringlineName, "_LStrlineName")
  CW_TEXT_FIELD(RightStringlineName, "_RStrlineName")
};

// The list takes a macro as its argument and applies it to each row, so a field is added in one
// place. The unit stands without its class, because CW_FIELD puts ODM::DbVariantC:: in front of
// it. Each row but the last must end in a backslash.
#define CW_POINT_FIELDS(X)                                     \
  X(CentreLineGrade, "_CentreLineGrade", U_Angle)              \
  X(CentreLineHeight, "_CLineHeight", U_Length)                \
  X(CentreLineRadius, "_CLineRadius", U_Length)                \
  X(CentreLineTangent, "_CLineTangent", U_Angle)               \
  X(ChainageIncrement, "_ChainageInc", U_Length)               \
  X(CurrentChainage, "_CurrentChainage", U_Length)             \
  X(ActSqrVosPntCtl, "_SqrOffVertAlign", U_Length)             \
  X(ActVtlLenPntCtl, "_LenOnVertAlign", U_Length)              \
  X(ActHgtEndVtlPnt, "_ActHgtEndVtlPnt", U_Length)             \
  X(DelHgtEndVtlPnt, "_DelHgtEndVtlPnt", U_Length)             \
  X(DefinedChainage, "_DefinedChainage", U_Length)             \
  X(DeltaChainage, "_DeltaChainage", U_Length)                 \
  X(DeltaHeight, "_DeltaHeight", U_Length)                     \
  X(DeltaOffset, "_DeltaOffset", U_Length)                     \
  X(DesignPointEasting, "_DesignPtEasting", U_Length)          \
  X(DesignPointEllHeight, "_DesPtEllHeight", U_Length)         \
  X(DesignPointNorthing, "_DesPtNorthing", U_Length)           \
  X(DesignPointOrthoHeight, "_DesPtOrtHeight", U_Length)       \
  X(HeightDiffCentreLine, "_HeightDiffCLine", U_Length)        \
  X(NearestTangentPoint, "_NearestTangPt", U_Length)           \
  X(NearestVerticalTangentPoint, "_NearestVtTangPt", U_Length) \
  X(OffsetCentreLine, "_OffsetCLine", U_Length)                \
  X(StakeHeightDiff, "_StakeHeightDiff", U_Length)             \
  X(StakeOffset, "_StakeOffset", U_Length)                     \
  X(StakeDiff1D, "_StakeDiff1D", U_Length)                     \
  X(StakeDiff2D, "_StakeDiff2D", U_Length)                     \
  X(StakeDiff3D, "_StakeDiff3D", U_Length)                     \
  X(StakeDiffEasting, "_StakeDiffEast", U_Length)              \
  X(StakeDiffHeight, "_StakeDiffHeight", U_Length)             \
  X(StakeDiffNorthing, "_StakeDiffNorth", U_Length)            \
  X(CurrentDesignPointEasting, "_CurrDesEast", U_Length)       \
  X(CurrentDesignPointNorthing, "_CurrDesNorth", U_Length)     \
  X(CurrentDesignPointHeight, "_CurrDesHeight", U_Length)      \
  X(DirToPoint, "_DirToPoint", U_Angle)                        \
  X(DistToPoint, "_DistToPoint", U_Length)                     \
  X(DefinedOffsetAngleToAlignment, "_DefAngleToAlgn", U_Angle) \
  X(CurrentOffsetAngleToAlignment, "_ActAngleToAlgn", U_Angle) \
  X(SquareSlopeDist, "_SquSlopeDist", U_Length)

// Results of a stored point
class DbPointsAccessorC : public RecordC {
 public:
  using RecordC::RecordC;
  const char* GetAccessorName() const override { return "CWPoints"; }
  // The row of CentreLineHeight, for example, becomes GetCentreLineHeight(), which reads
  // "_CLineHeight", and a virtual SetCentreLineHeight(), which stores a length.
  CW_POINT_FIELDS(CW_FIELD)
  double GetRoadScaleFactor() const;  // 1 when it wasn't written
  void SetRoadScaleFactor(const RCL::DoubleC&);
  // The type is stored as a byte, so GetValue takes its whole-number branch and the cast back to
  // int loses nothing. The result is 0 to 255, with 0 also for a type that was not written.
  int GetCentreLineType() const { return int(GetValue("_CLineType")); }
  void SetCentreLineType(int);
  // 0 stands both for no direction and for a set-out type that doesn't store the method.
  int GetOffsetDirectionMethod() const { return int(GetValue("_OffDirMethod")); }
  void SetOffsetDirectionMethod(int);
  std::string GetCutFill() const;
  void SetCutFill(const StringC&);
};

class DbLayerPointsAccessorC : public DbPointsAccessorC {
 public:
  using DbPointsAccessorC::DbPointsAccessorC;
  const char* GetAccessorName() const override { return "CWLayerPoints"; }
  // Works only because the setter from CW_FIELD is virtual: StoreCommonPointResult calls it
  // through a DbPointsAccessorC reference. The inherited getter is still there and reads 0 if
  // nothing else has written the key.
  void SetChainageIncrement(const RCL::DoubleC&) override {}  // not of this record
  CW_FIELD(HeightDiffLeftStringline, "_HDiffLStrline", U_Length)
  CW_FIELD(HeightDiffRightStringline, "_HDiffRStrline", U_Length)
  CW_FIELD(LayerHeightDiff, "_LayerHeightDiff", U_Length)
  CW_TEXT_FIELD(LeftStringlineName, "_LStrlineName")
  CW_FIELD(OffsetFromLayer, "_OffsetFromLayer", U_Length)
  CW_FIELD(OffsetLeftStringline, "_OffsetLStrline", U_Length)
  CW_FIELD(OffsetRightStringline, "_OffsetRStrline", U_Length)
  CW_TEXT_FIELD(RightStringlineName, "_RStrlineName")
  CW_FIELD(SquareOffset, "_SquareOffset", U_Length)
  CW_FIELD(XSlopeRatio, "_XSlopeRatio", U_Angle)
};

// The field names begin with a digit, which is allowed here because the macros use them only
// pasted behind Get or Set, as in Get2ndDtmHeight.
class Db2ndDTMPointsAccessorC : public RecordC {
 public:
  using RecordC::RecordC;
  const char* GetAccessorName() const override { return "CW2ndDTMPoints"; }
  CW_FIELD(2ndDtmHeight, "_2nd_DTM_Height", U_Length)
  CW_FIELD(2ndDtmHeightDiff, "_2nd_DTM_H_Diff", U_Length)
  CW_TEXT_FIELD(2ndDtmName, "_2nd_DTM_Name")
  CW_FIELD(2ndDtmFlDir, "_2nd_DTM_FlDir", U_Angle)
  CW_FIELD(2ndDtmFlRat, "_2nd_DTM_FlRat", U_None)
};

// Store2ndLinePointResult fills all of these fields in one go after attaching the record to the
// point.
class Db2ndLinePointsAccessorC : public RecordC {
 public:
  using RecordC::RecordC;
  const char* GetAccessorName() const override { return "CW2ndLinPoints"; }
  CW_TEXT_FIELD(2ndLineName, "_2nd_Lin_Name")
  CW_FIELD(2ndLineActChainage, "_2nd_Lin_Act_Ch", U_Length)
  CW_FIELD(2ndLineActHzOffset, "_2nd_Lin_Act_Hos", U_Length)
  CW_FIELD(2ndLineActVtOffset, "_2nd_Lin_Act_Vos", U_Length)
  CW_FIELD(2ndLineDefHzOffset, "_2nd_Lin_Def_Hos", U_Length)
  CW_FIELD(2ndLineDefVtOffset, "_2nd_Lin_Def_Vos", U_Length)
};
}
