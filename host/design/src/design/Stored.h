#pragma once
#include "job/Database.h"
#include "job/Features.h"

namespace RCL {
constexpr const char* PROFILE_BLOB = "RCL.Profile";  // the curve of a tunnel profile line
constexpr const char* SELECTED_LAYER = "SelectedLayer";

struct FeatureKindFilterC : ODM::FilterC<ODM::DbFeatureC> {
  explicit FeatureKindFilterC(int kind) {
    Where("t.kind = ? AND (o.status & 128) = 0", {int64_t(kind)});
  }  // deleted ones left out
};
struct LayerFilterC : ODM::FilterC<ODM::DbLayerMemberC> {
  explicit LayerFilterC(uint32_t layer) { Where("t.layer = ?", {int64_t(layer)}); }
};
std::vector<ODM::DbFeatureRefC> FindFeatures(ODM::DbDatabaseC&, int kind);  // in the order of their ids
}
