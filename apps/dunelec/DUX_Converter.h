#pragma once
#include "DUX_Model.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "geometry/Line.h"
#include "job/Features.h"

namespace DUX {
enum ResultT { RC_Ok = 8001, RC_NoJob = 8002, RC_Database = 8004, RC_NoDevice = 8006, RC_Cancelled = 8009 };

// Moves the codes of points to the lines and areas that run through them. The attribute "CodeType" of a code, "Line" or
// "Area", tells what they become. One transaction: without RC_Ok the job is as it was.
class ConverterC {
 public:
  explicit ConverterC(ModelC& model, GUIEx::ProgressI* progress = nullptr) : m_model(model), m_progress(progress) {}
  ResultT Convert();  // the model's output job
  ResultT ConvertFeatures(ODM::DbDatabaseC&);
  const StringC& GetError() const { return m_error; }  // of the database

 private:
  enum FeatureTypeT { FT_Line, FT_Area, FT_Other };
  using FeatureT = ODM::DbFeatureRefC;
  using PointT = ODM::DbTechnicalPointRefC;
  using CodeT = ODM::DbCodeInstanceRefC;
  using DescriptorT = ODM::DbCodeDescriptorRefC;
  using SegmentsT = std::vector<Ptr<GMP::SegmentC>>;

  std::set<uint32_t> GetCorners(const GMP::PolycurveC&) const;
  bool AssignFeatureCode(const FeatureT&, const GMP::PolycurveC&, FeatureTypeT&);  // false: has one, or finds none
  CodeT FindFirstPointCode(const FeatureT&, const GMP::PolycurveC&);
  DescriptorT GetFeatureCodeDescriptor(const DescriptorT& pointCode);  // of the same name; made when missing
  DescriptorT FindFeatureCodeDescriptor(const StringC& name) const;
  void CopyAttributeDescriptors(const DescriptorT& pointCode, const DescriptorT& featureCode) const;
  FeatureTypeT CopyAttributeValues(const CodeT& pointCode, const CodeT& featureCode) const;

  bool RemovePointCodes(const GMP::PolycurveC&);  // false: cancelled
  bool SetPointCodeEmpty(const PointT&);  // false: no point of the job, or a control point, which keeps its code

  bool VerifyFeatureGeometry(const FeatureT&, GMP::PolycurveC&, FeatureTypeT);  // false: too short for its type
  bool BecomeLine(const FeatureT&, const GMP::PolycurveC&);
  bool BecomeArea(const FeatureT&, const GMP::PolycurveC&);
  bool SplitMultipointArcs(GMP::PolycurveC&) const;  // into chords from point to point. True: changed
  SegmentsT GetChords(const GMP::CircularArcC&) const;
  std::vector<PointT> GetArcPoints(const GMP::CircularArcC&) const;  // between its ends
  PointT GetPoint(const GMP::VertexC&) const;

  ModelC& m_model;
  GUIEx::ProgressManager m_progress;  // by segments
  ODM::DbDatabaseC* m_job = nullptr;
  std::map<uint32_t, std::set<uint32_t>> m_lines;  // by corner, as they were begun
  std::set<uint32_t> m_taken;                      // codes of points that belong to a line drawn later
  std::set<uint32_t> m_naming;                     // those that gave a line its code
  std::map<uint32_t, DescriptorT> m_featureCodes;  // by point code
  StringC m_error;
};
}
