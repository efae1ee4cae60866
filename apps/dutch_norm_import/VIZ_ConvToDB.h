#pragma once
#include "VIZ_ConvModel.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "export/run/EXP_BaseConfig.h"

// Survey files of fixed columns: two digits for the kind of a record, then fields of a letter and nine characters.
// Records of kind 04 are points: N their number, X easting and Y northing in millimetres, right-aligned.
namespace VIZ {
struct PointT {
  StringC number;
  double easting = 0, northing = 0;  // metres
};
enum LineKindT { LK_Other, LK_Point, LK_Damaged };
LineKindT ReadPoint(const StringC& line, PointT&);

class ConvToDBC {  // the points of the model's file into the measuring job, all of them or none
 public:
  explicit ConvToDBC(ConvModelC& model, GUIEx::ProgressI* progress = nullptr) : m_model(model), m_progress(progress) {}
  EXP::ResultT WriteToDB();
  const StringC& GetError() const { return m_error; }  // of the database

 private:
  void TakeLine(const StringC&, int number, ODM::DbDatabaseC&);
  ConvModelC& m_model;
  GUIEx::ProgressI* m_progress;
  StringC m_error;
};
}
