#include "model/CDT_Model.h"

#include "app/AppSystemInfo.h"
#include "model/CDT_Pipe.h"

namespace CDT {
struct PipelineModelC::PartsS {
  explicit PartsS(PipelineModelC& model)
      : config(new ConfigModelC),
        gtk(new GTK::GtkModelC),
        reference(model),
        cover(model),
        joints(model),
        bends(model),
        welds(model) {}
  Ptr<ConfigModelC> config;
  Ptr<GTK::GtkModelC> gtk;
  ABL::JobHelperC controlJob;
  ReferenceC reference;
  CoverC cover;
  JointsC joints;
  BendsC bends;
  WeldsC welds;
};

PipelineModelC::PipelineModelC() : InventoryModelC({.appId = CDT_APP_ID}), m(std::make_unique<PartsS>(*this)) {
  m->config->Load();
  m->gtk->SetPolylinesOnly(true);
  m->gtk->SetLinesAndArcsOnly(true);
  m->gtk->SetReferenceNoneOption(true);
  m->gtk->SetDisplayMapAlignmentTitle(false);
}
PipelineModelC::~PipelineModelC() = default;

ConfigModelC& PipelineModelC::GetConfigModel() const { return *m->config; }
GTK::GtkModelC& PipelineModelC::GetGtkModel() const { return *m->gtk; }
ReferenceC& PipelineModelC::GetReference() const { return m->reference; }
CoverC& PipelineModelC::GetCover() const { return m->cover; }
JointsC& PipelineModelC::GetJoints() const { return m->joints; }
BendsC& PipelineModelC::GetBends() const { return m->bends; }
WeldsC& PipelineModelC::GetWelds() const { return m->welds; }

ODM::DbDatabaseC* PipelineModelC::GetControlJob() const { return m->controlJob.GetDatabase(); }
void PipelineModelC::OpenControlJob() {
  ODM::DbDatabaseC* chosen = ABL::ControlDataC::Instance()->GetControlJob();
  if (!chosen || !m->controlJob.AttachDatabase(chosen)) m->controlJob.Open(ABL::JobHelperC::JUT_DataJob);
  m->gtk->SetDatabase(GetControlJob());
  m->gtk->SetViewingVolumeJob(GetControlJob());
}

bool PipelineModelC::IsLength(const StringC& attribute) const {
  return mapping.IsOneOf({CMI_JOINT_LENGTH, CMI_WELD_DEPTH_OF_COVER}, attribute);
}

// A weld must not get the id of the next pipe after a restart either. Pipes that were measured one by one count.
bool PipelineModelC::IsCountedOn(const ODM::DbTechnicalPointRefC& point) const {
  const StringC code = ATY::ReadItem(point).code;
  const auto run = point->GetApplication();
  if (mapping.IsOneOf({CMI_JOINT, CMI_PUP}, code)) return run.IsNull() || run->GetApplType() == CDT_APP_ID;
  return !mapping.IsOneOf({CMI_FIELD_BEND, CMI_MANUFACTURED_BEND}, code);
}

bool PipelineModelC::TakeMapping(const ATY::CodeRulesS& rules) {
  CodeMappingC taken = mapping;
  taken.Take(rules);
  if (!GetDatabase() || !taken.Check(*GetDatabase())) return false;
  mapping = taken;
  m->welds.Forget();
  m->cover.Forget();
  return true;
}

bool PipelineModelC::ReadSettings(CPI::ArchiveC& archive) {
  StringC reference;
  CodeMappingC stored;
  bool withChainage = false, withJoint = false;
  int heights = 0;
  if (!InventoryModelC::ReadSettings(archive) || !archive.Read(withChainage) || !archive.Read(withJoint)) return false;
  for (int id = 0; id < CMI_LAST_PLUS_ONE; ++id) {
    StringC name;
    if (!archive.Read(name)) return false;
    stored.SetCodelistName(id, name);
  }
  if (!archive.Read(reference) || !archive.Read(heights)) return false;
  includeChainage = withChainage;
  appendJointAhead = withJoint;
  mapping = stored;
  m->gtk->SetLastReference(reference);
  const bool isKnown = heights >= ReferenceC::HS_FromLine && heights <= ReferenceC::HS_StartPoint;
  m->reference.heightSource = isKnown ? ReferenceC::HeightT(heights) : ReferenceC::HS_FromLine;
  return true;
}
void PipelineModelC::WriteSettings(CPI::ArchiveC& archive) const {
  InventoryModelC::WriteSettings(archive);
  archive.Write(includeChainage);
  archive.Write(appendJointAhead);
  for (int id = 0; id < CMI_LAST_PLUS_ONE; ++id) archive.Write(mapping.GetCodelistName(id));
  archive.Write(m->gtk->GetLastReference());
  archive.Write(int(m->reference.heightSource));
}
}
