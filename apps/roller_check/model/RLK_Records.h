#pragma once
#include "job/Application.h"
#include "model/RLK_Layers.h"

// What the job keeps: a record for each layer and one for each measurement.
namespace RLK {
class PointResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override { return "CompactionPoint"; }
};
class ApplicationResultsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "CompactionResult"; }
};

// In the caller's transaction; they throw ODM::DbErrorC.
void StoreLayerRecord(ODM::DbDatabaseC&, const LayerC&, double ratioTolerance);
void DeleteLayerRecords(ODM::DbDatabaseC&, const StringC& layer);
void StorePointRecord(ODM::DbDatabaseC&, const StringC& layer, uint32_t familyId, const PointC&);
std::vector<LayerC> LoadLayers(ODM::DbDatabaseC&);  // newest first
}
