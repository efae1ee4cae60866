#pragma once
#include "base/Std.h"
#include "job/Points.h"
#include "job/Features.h"
#include "job/Codes.h"

namespace ODM {                                // what a filter lets pass
struct DbTechPointStatusFilterC : FilterC<DbTechnicalPointC> { DbTechPointStatusFilterC(unsigned mustBeSet, unsigned mustBeClear); };   // apps add bit 2 to the second word to leave out filtered points
struct DbTechPointCoordinateClassFilterC : FilterC<DbTechnicalPointC> { explicit DbTechPointCoordinateClassFilterC(unsigned classMask); };   // 2 control, 16 averaged, 32 measured, 48, 96, 112 "everything measured or averaged", 116, 247, 255
struct DbTechPointTimeRangeFilterC : FilterC<DbTechnicalPointC> { DbTechPointTimeRangeFilterC(double from, double to); };   // both ends included; from = to finds an exact time
struct DbTechPointIdFilterC : FilterC<DbTechnicalPointC> { DbTechPointIdFilterC(const StringC& pointId, int option); };   // 0 exact, 1 ignore case; an EMPTY ID PASSES EVERYTHING: the filter is made once and filled later
struct DbTechPointSensorFilterC : FilterC<DbTechnicalPointC> { DbTechPointSensorFilterC(int instrumentGroup, int); };   // 1 total station, 3 GNSS; 0
struct DbTechPointApplicationFilterC : FilterC<DbTechnicalPointC> { explicit DbTechPointApplicationFilterC(const DbApplicationRefC&); };   // points of one application record
struct DbTechPointCodeFilterC : FilterC<DbTechnicalPointC> { explicit DbTechPointCodeFilterC(const DbCodeDescriptorRefC&); };   // points carrying that code
struct DbTechPointAnnotationFilterC : FilterC<DbTechnicalPointC> { DbTechPointAnnotationFilterC(int index, const StringC&, int option); };   // 0 exact, 1 begins so; through an index: item ids of the inventory and pipeline apps
struct DbTechPointBoxFilterC : FilterC<DbTechnicalPointC> { DbTechPointBoxFilterC(const SDI::CoordinatePointC& low, const SDI::CoordinatePointC& high); };   // stored coordinates inside the box, heights included
struct DbTechPointDistanceFilterC : FilterC<DbTechnicalPointC> { DbTechPointDistanceFilterC(const SDI::PositionC&, double limit); };   // limit 0: none; sort key 4 then orders by distance
struct DbPointResRolenameFilterC : FilterC<DbPointResultC> { explicit DbPointResRolenameFilterC(const char* role); };   // point results of that role
struct DbApplicationTypeFilterC : FilterC<DbApplicationC> { explicit DbApplicationTypeFilterC(std::initializer_list<uint32_t> types); };
struct DbGenericResultNameFilterC : FilterC<DbGenericResultC> { DbGenericResultNameFilterC(const char* typeName, int kind); };   // generic results that stand alone, also those of the job itself
struct DbGenericResultAloneFilterC : FilterC<DbGenericResultC> { DbGenericResultAloneFilterC(); };   // all that stand alone
struct DbGenericResultPointFilterC : FilterC<DbGenericResultC> { explicit DbGenericResultPointFilterC(const DbTechnicalPointRefC&); };   // of these the ones linked to the point (rays of TwoRayFix, peg records of Piles), through an index
struct DbTPSMeasurementPointFilterC : FilterC<DbTPSMeasurementC> { explicit DbTPSMeasurementPointFilterC(const DbTechnicalPointRefC&); };   // the measurement that the point came out of, through an index
struct DbFeatureStatusFilterC : FilterC<DbFeatureC> { DbFeatureStatusFilterC(unsigned mustBeSet, unsigned mustBeClear); };   // (0, 128): not deleted
struct DbFeatureKindFilterC : FilterC<DbFeatureC> { explicit DbFeatureKindFilterC(unsigned kindMask); };   // 48 lines, 240 lines and areas, 112 lines with kinds 4 to 6
struct DbCodeKindFilterC : FilterC<DbCodeDescriptorC> { DbCodeKindFilterC(unsigned kindMask, int); };   // 4 free codes, 8 point codes, 16 line and area codes; 0
struct DbCodeInstanceOwnerFilterC : FilterC<DbCodeInstanceC> { DbCodeInstanceOwnerFilterC(int ownerKind, uint32_t ownerId); };   // 1 point, 2 free code, 3 feature
struct DbImgInstOwnerFilterC : FilterC<DbImgImageInstanceC> { DbImgInstOwnerFilterC(int ownerKind, uint32_t ownerId); };   // 1 point, 2 feature
}
