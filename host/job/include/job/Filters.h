#pragma once
#include "base/Std.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Points.h"

// What a filter lets pass. Masks have the bit 1 << kind for each kind; status filters take the bits that must be set,
// then those that must not: (0, 1) is "not deleted".
namespace ODM {

// DbTechnicalPointC::StatusT
struct DbTechPointStatusFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointStatusFilterC(unsigned mustBeSet, unsigned mustBeClear);
};

// SDI::PositionC::CCF_ bits
struct DbTechPointCoordinateClassFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointCoordinateClassFilterC(unsigned classMask);
};

// both ends included; from = to finds an exact time
struct DbTechPointTimeRangeFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointTimeRangeFilterC(double from, double to);
};

// Option 0: exactly, 1: whatever the case. An empty id lets everything pass
struct DbTechPointIdFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointIdFilterC(const StringC& pointId, int option);
};

// Points whose ids begin with that text, in the same case. Fast, however many points there are
struct DbTechPointIdBeginningFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointIdBeginningFilterC(const StringC&);
};

// The points of one id: the next one before, or behind, all that begin with that text, and no shorter. With a separator
// only ids that have it, in the order of what stands before it: 9-2 before 10-1.
struct DbTechPointNextIdFilterC : FilterC<DbTechnicalPointC> {
  DbTechPointNextIdFilterC(const StringC& beginning, bool before, const StringC& separator = {});
};

// SDI::PositionC::InstrumentGroupT
struct DbTechPointSensorFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointSensorFilterC(int instrumentGroup);
};

// positions that are not stored in this kind of system (SDI::CrsC)
struct DbTechPointOtherSystemFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointOtherSystemFilterC(int systemKind);
};

// points of one application record
struct DbTechPointApplicationFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointApplicationFilterC(const DbApplicationRefC&);
};

// points carrying that code
struct DbTechPointCodeFilterC : FilterC<DbTechnicalPointC> {
  explicit DbTechPointCodeFilterC(const DbCodeDescriptorRefC&);
};

// Points with that annotation. Option 0: exactly, 1: it begins so, 2: exactly but in any case, 3: it ends so, in any
// case. Fast, however many points there are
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

// all records of that name that an app has; fast
struct DbApplicationNameFilterC : FilterC<DbApplicationC> {
  DbApplicationNameFilterC(const wchar_t* name, uint32_t applType);
};

// Generic results that stand alone, also those of the job itself. Kind: 2, as such records have it
struct DbGenericResultNameFilterC : FilterC<DbGenericResultC> {
  DbGenericResultNameFilterC(const char* typeName, int kind);
};

// all generic results that stand alone
struct DbGenericResultAloneFilterC : FilterC<DbGenericResultC> {
  DbGenericResultAloneFilterC();
};

// generic results that stand alone and are linked to the point; fast
struct DbGenericResultPointFilterC : FilterC<DbGenericResultC> {
  explicit DbGenericResultPointFilterC(const DbTechnicalPointRefC&);
};

// the measurement that the point came out of; fast
struct DbTPSMeasurementPointFilterC : FilterC<DbTPSMeasurementC> {
  explicit DbTPSMeasurementPointFilterC(const DbTechnicalPointRefC&);
};

// (0, 128): not deleted
struct DbFeatureStatusFilterC : FilterC<DbFeatureC> {
  DbFeatureStatusFilterC(unsigned mustBeSet, unsigned mustBeClear);
};

// DbFeatureC::KindT, a mask: 48 lines, 240 lines and areas
struct DbFeatureKindFilterC : FilterC<DbFeatureC> {
  explicit DbFeatureKindFilterC(unsigned kindMask);
};

// Lines and areas that may have a corner at one of these positions: those without a shape yet, all that have one there,
// and hardly any others. Fast, as it builds no shape
struct DbFeatureCornerFilterC : FilterC<DbFeatureC> {
  explicit DbFeatureCornerFilterC(const std::vector<DbTechnicalPointRefC>&);
};

// DbCodeDescriptorC: FREE_CODES, POINT_CODES, LINE_CODES
struct DbCodeKindFilterC : FilterC<DbCodeDescriptorC> {
  explicit DbCodeKindFilterC(unsigned kindMask);
};

// DbCodeInstanceC::OwnerKindT
struct DbCodeInstanceOwnerFilterC : FilterC<DbCodeInstanceC> {
  DbCodeInstanceOwnerFilterC(int ownerKind, uint32_t ownerId);
};

// cross slopes of one layer; fast
struct DbRoadSuperElevationFeatureFilterC : FilterC<DbRoadSuperElevationC> {
  explicit DbRoadSuperElevationFeatureFilterC(const DbFeatureRefC&);
};

// DbImgImageInstanceC::OwnerKindT
struct DbImgInstOwnerFilterC : FilterC<DbImgImageInstanceC> {
  DbImgInstOwnerFilterC(int ownerKind, uint32_t ownerId);
};
}
