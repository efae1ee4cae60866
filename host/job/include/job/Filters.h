#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Points.h"

namespace ODM {  // what a filter lets pass

// apps add bit 2 to the second word to leave out filtered points
struct DbTechPointStatusFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointStatusFilterC(unsigned mustBeSet, unsigned mustBeClear);
};

// 2 control, 16 averaged, 32 measured, 48, 96, 112 "everything measured or averaged", 116, 247, 255
struct DbTechPointCoordinateClassFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointCoordinateClassFilterC(unsigned classMask);
};

// both ends included; from = to finds an exact time
struct DbTechPointTimeRangeFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointTimeRangeFilterC(double from, double to);
};

// 0 exact, 1 ignore case; an EMPTY ID PASSES EVERYTHING: the filter is made once and filled later
struct DbTechPointIdFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointIdFilterC(const StringC& pointId, int option);
};

// 1 total station, 3 GNSS; 0
struct DbTechPointSensorFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointSensorFilterC(int instrumentGroup, int);
};

// points of one application record
struct DbTechPointApplicationFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointApplicationFilterC(const DbApplicationRefC&);
};

// points carrying that code
struct DbTechPointCodeFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointCodeFilterC(const DbCodeDescriptorRefC&);
};

// 0 exact, 1 begins so; through an index: item ids of the inventory and pipeline apps
struct DbTechPointAnnotationFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointAnnotationFilterC(int index, const StringC&, int option);
};

// stored coordinates inside the box, heights included
struct DbTechPointBoxFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointBoxFilterC(const SDI::CoordinatePointC& low, const SDI::CoordinatePointC& high);
};

// limit 0: none; sort key 4 then orders by distance
struct DbTechPointDistanceFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointDistanceFilterC(const SDI::PositionC&, double limit);
};

// point results of that role
struct DbPointResRolenameFilterC : FilterC<DbPointResultC> {
  explicit DbPointResRolenameFilterC(const char* role);
};

struct DbApplicationTypeFilterC : FilterC<DbApplicationC> {
  explicit DbApplicationTypeFilterC(std::initializer_list<uint32_t> types);
};

// generic results that stand alone, also those of the job itself
struct DbGenericResultNameFilterC : FilterC<DbGenericResultC> {
  DbGenericResultNameFilterC(const char* typeName, int kind);
};

// all that stand alone
struct DbGenericResultAloneFilterC : FilterC<DbGenericResultC> {
  DbGenericResultAloneFilterC();
};

// of these the ones linked to the point (rays of TwoRayFix, peg records of Piles), through an index
struct DbGenericResultPointFilterC : FilterC<DbGenericResultC> {
  explicit DbGenericResultPointFilterC(const DbTechnicalPointRefC&);
};

// the measurement that the point came out of, through an index
struct DbTPSMeasurementPointFilterC : FilterC<DbTPSMeasurementC> {
  explicit DbTPSMeasurementPointFilterC(const DbTechnicalPointRefC&);
};

// (0, 128): not deleted
struct DbFeatureStatusFilterC : FilterC<DbFeatureC> {
  DbFeatureStatusFilterC(unsigned mustBeSet, unsigned mustBeClear);
};

// 48 lines, 240 lines and areas, 112 lines with kinds 4 to 6
struct DbFeatureKindFilterC : FilterC<DbFeatureC> {
  explicit DbFeatureKindFilterC(unsigned kindMask);
};

// 4 free codes, 8 point codes, 16 line and area codes; 0
struct DbCodeKindFilterC : FilterC<DbCodeDescriptorC> {
  DbCodeKindFilterC(unsigned kindMask, int);
};

// 1 point, 2 free code, 3 feature
struct DbCodeInstanceOwnerFilterC : FilterC<DbCodeInstanceC> {
  DbCodeInstanceOwnerFilterC(int ownerKind, uint32_t ownerId);
};

// 1 point, 2 feature
struct DbImgInstOwnerFilterC : FilterC<DbImgImageInstanceC> {
  DbImgInstOwnerFilterC(int ownerKind, uint32_t ownerId);
};
}
