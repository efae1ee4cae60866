#pragma once
#include "gtk/model/GTK_Model.h"
#include "inventory/model/ATY_Model.h"
#include "model/CDT_Settings.h"

namespace CDT {
enum TYPE_PipelineMainTasksT { PMT_Survey = 1, PMT_Items = 2, PMT_WeldMapping = 3 };

// What the screens of the pipeline share, beside the inventory: what the codes mean, the reference line, and one object
// each for the questions that they ask about the pipe.
class CDT_API PipelineModelC : public ATY::InventoryModelC {
 public:
  PipelineModelC();
  ~PipelineModelC() override;

  int mainTask = PMT_Survey;
  bool includeChainage = false, appendJointAhead = false;  // in exports
  CodeMappingC mapping;

  ConfigModelC& GetConfigModel() const;
  GTK::GtkModelC& GetGtkModel() const;
  ODM::DbDatabaseC* GetControlJob() const;  // with the reference lines; null: none
  void OpenControlJob();                    // the one that is chosen now
  class ReferenceC& GetReference() const;
  class CoverC& GetCover() const;
  class JointsC& GetJoints() const;
  class BendsC& GetBends() const;
  class WeldsC& GetWelds() const;

  bool IsLength(const StringC& attribute) const override;

 protected:
  bool TakeMapping(const ATY::CodeRulesS&) override;
  bool ReadSettings(CPI::ArchiveC&) override;
  void WriteSettings(CPI::ArchiveC&) const override;
  bool IsCountedOn(const ODM::DbTechnicalPointRefC&) const override;

 private:
  struct PartsS;
  std::unique_ptr<PartsS> m;
};
}
