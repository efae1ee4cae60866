#include "Core.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/Measurement.h"
#include "job/Media.h"
#include "job/Points.h"

namespace ODM {
template <class T>
std::shared_ptr<DbObjectC> Share(T* record) {
  if constexpr (std::is_base_of_v<UTL::RefCounterC,
                                  T>) {  // apps may take counted pointers to it: the job's own count keeps it alive
    record->AddRef();
    return std::shared_ptr<DbObjectC>(record, [](DbObjectC* gone) { static_cast<T*>(gone)->Release(); });
  } else {
    return std::shared_ptr<DbObjectC>(record);
  }
}
template <class T>
std::shared_ptr<DbObjectC> MakeRecord() {
  return Share(new T);
}

namespace {
template <class T>
std::shared_ptr<DbObjectC> CopyRecord(const DbObjectC& record) {
  if constexpr (std::is_copy_constructible_v<T>)
    return Share(new T(static_cast<const T&>(record)));
  else
    return nullptr;  // a job has one record of itself
}

template <class T>
constexpr RecordTypeS Type(const char* table, const char* name, bool byTime, const char* indexes = "") {
  return {KIND_OF<T>, table, name, byTime, MakeRecord<T>, CopyRecord<T>, indexes};
}

const RecordTypeS TYPES[] = {
    Type<DbAbstractPointC>("point", "t.name", true, "CREATE UNIQUE INDEX IF NOT EXISTS point_name ON point(name)"),
    Type<DbTechnicalPointC>("tech_point", "(SELECT name FROM point WHERE id=t.point)", true,
                            "CREATE INDEX IF NOT EXISTS tech_point_point ON tech_point(point);"
                            "CREATE INDEX IF NOT EXISTS tech_point_application ON tech_point(application)"),
    Type<DbApplicationC>("application", "t.name", true,
                         "CREATE INDEX IF NOT EXISTS application_name ON application(appl_type, name)"),
    Type<DbPointResultC>("point_result", "t.role", false,
                         "CREATE INDEX IF NOT EXISTS point_result_application ON point_result(application, role);"
                         "CREATE INDEX IF NOT EXISTS point_result_point ON point_result(tech_point)"),
    Type<DbGenericResultC>("record", "t.type_name", false,
                           "CREATE INDEX IF NOT EXISTS record_owner ON record(owner, place, type_name);"
                           "CREATE INDEX IF NOT EXISTS record_type ON record(type_name) WHERE place=3;"
                           "CREATE INDEX IF NOT EXISTS record_point ON record(tech_point) WHERE place=3"),
    Type<DbTPSMeasurementC>("tps_measurement", "t.id", false,
                            "CREATE INDEX IF NOT EXISTS tps_measurement_point ON tps_measurement(tech_point)"),
    Type<DbTPSInstrumentSetupC>("tps_setup", "t.station_id", false),
    Type<DbTPSCorrectionC>("tps_correction", "t.id", false),
    Type<DbTPSCalibrationC>("tps_calibration", "t.id", false),
    Type<DbInstrumentC>("instrument", "t.name", false),
    Type<DbReferenceStationC>("gnss_station", "t.reference_id", false),
    Type<DbCodeGroupC>("code_group", "t.name", false),
    Type<DbCodeDescriptorC>("code", "t.name", false, "CREATE INDEX IF NOT EXISTS code_name ON code(name)"),
    Type<DbCodeAttributeDescriptorC>("code_attribute", "t.name", false,
                                     "CREATE INDEX IF NOT EXISTS code_attribute_name ON code_attribute(code, name)"),
    Type<DbCodeInstanceC>("code_instance", "(SELECT name FROM code WHERE id=t.code)", false,
                          "CREATE INDEX IF NOT EXISTS code_instance_owner ON code_instance(owner, owner_kind);"
                          "CREATE INDEX IF NOT EXISTS code_instance_code ON code_instance(code)"),
    Type<DbCodeAttributeInstanceC>("code_value", "t.id", false,
                                   "CREATE INDEX IF NOT EXISTS code_value_instance ON code_value(instance)"),
    Type<DbFreeCodeC>("free_code", "t.id", false),
    Type<DbFeatureC>("feature", "t.name", false, "CREATE INDEX IF NOT EXISTS feature_name ON feature(name)"),
    Type<DbLayerMemberC>("layer_member", "t.id", false,
                         "CREATE INDEX IF NOT EXISTS layer_member_layer ON layer_member(layer);"
                         "CREATE INDEX IF NOT EXISTS layer_member_feature ON layer_member(feature)"),
    Type<DbRoadSuperElevationC>(
        "super_elevation", "t.chainage", false,
        "CREATE INDEX IF NOT EXISTS super_elevation_feature ON super_elevation(feature, chainage)"),
    Type<DbImgImageC>("image", "t.name", false),
    Type<DbImgImageInstanceC>("image_link", "t.id", false,
                              "CREATE INDEX IF NOT EXISTS image_link_owner ON image_link(owner, owner_kind);"
                              "CREATE INDEX IF NOT EXISTS image_link_image ON image_link(image)"),
    Type<DbImgImageGroupC>("image_group", "t.name", false),
    Type<DbScanC>("scan", "t.name", false),
    Type<DbAttachmentC>("attachment", "t.name", false),
    Type<DbTransformationSetC>("trf_set", "t.name", false),
    Type<DbEllipsoidC>("ellipsoid", "t.name", false),
    Type<DbGeoidModelC>("geoid", "t.name", false),
    Type<DbGridShiftModelC>("grid_shift", "t.name", false),
    Type<DbProjectionC>("projection", "t.name", false),
    Type<DbMatchedPointC>("matched_point", "t.source_name", false,
                          "CREATE INDEX IF NOT EXISTS matched_point_owner ON matched_point(transformation)"),
    Type<DbTransformationC>("trf", "t.name", false),
    Type<DbJobC>("job", "t.name", false),
};
}

std::span<const RecordTypeS> GetRecordTypes() { return TYPES; }
const RecordTypeS& GetRecordType(int kind) { return TYPES[kind - 1]; }  // in the order of their numbers
}
