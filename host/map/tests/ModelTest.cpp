#include <fstream>

#include "Fixture.h"
#include "app/AblTest.h"
#include "app/Registry.h"
#include "design/Drawing.h"
#include "design/Ifc.h"

namespace GSV {
namespace {
// One building model with one object: a level square of 10 m at height 5, as two triangles.
struct MeshC : ABL::IfcElementApiI {
  const std::vector<ZETA::Vector3T>& GetVertices() const override { return vertices; }
  const std::vector<ZETA::Vector3T>& GetNormals() const override { return normals; }
  const std::vector<uint32_t>& GetFaces() const override { return faces; }
  void GetBoundingBox(ZETA::Vector3T& min, ZETA::Vector3T& max) const override { min = vertices[0], max = vertices[2]; }
  std::vector<ZETA::Vector3T> vertices{{0, 0, 5}, {10, 0, 5}, {10, 10, 5}, {0, 10, 5}}, normals;
  std::vector<uint32_t> faces{0, 1, 2, 0, 2, 3};
};
struct ObjectC : ABL::IfcObjectApi {
  StringC GetName() const override { return L"slab"; }
  StringC GetClassName() const override { return L"IfcSlab"; }
  StringC GetGlobalId() const override { return {}; }
  uint32_t GetUniqueId() const override { return 42; }
  bool FirstTextAttribute(StringC&, StringC&) override { return false; }
  bool NextTextAttribute(StringC&, StringC&) override { return false; }
  const ABL::IfcElementApiI* GetElement() const override { return &mesh; }
  const ABL::IfcProfileInstanceApiI* GetProfileInstance() const override { return nullptr; }
  MeshC mesh;
};
struct ModelC : ABL::IfcContainerApiI {
  int GetChildCount() const override { return child ? 1 : 0; }
  ABL::IfcObjectApi* GetObject() override { return object; }
  IfcNodeApiI* FirstChild() override { return child; }
  IfcNodeApiI* NextChild() override { return nullptr; }
  ModelC* child = nullptr;
  ABL::IfcObjectApi* object = nullptr;
};
struct EngineC : ABL::IfcEngineI {
  EngineC() { leaf.object = &slab, root.child = &leaf, ABL::InterfaceAccessorC::SetIfcEngine(this); }
  ~EngineC() override { ABL::InterfaceAccessorC::SetIfcEngine(nullptr); }
  ABL::IfcContainerApiI* GetContainer(const StringC&) override { return &root; }
  ABL::IfcContainerApiI* GetAll() override { return &root; }
  ABL::IfcObjectApi* GetObject(uint32_t) override { return &slab; }
  int GetElementType(const ABL::IfcObjectApi&) const override { return 0; }
  bool QueryProfile(ABL::IfcObjectApi&) override { return false; }
  void ReleaseProfile(ABL::IfcObjectApi&) override {}
  bool GetSurfacePart(uint32_t, std::vector<ZETA::Vector3T>&, std::vector<uint32_t>&) override { return false; }
  uint32_t FindSurfacePart(uint32_t object, uint32_t triangle) override { return object * 10 + triangle; }
  ObjectC slab;
  ModelC root, leaf;
};
}

TEST_F(MapTestC, BuildingModelsAreDrawnPickedAndSnapped) {
  EngineC engine;
  map.AddView(GSV_Plan);
  map.AddView(GSV_Orbital);
  map.OnViewShown(true);
  ASSERT_EQ(map.GetScene().GetItems(GSV_Plan).size(), 1u);
  map.CentreAt({7, 3, 0});
  TapAt({7, 3, 0});
  EXPECT_TRUE(map.GetSelection()->IsSelected({nullptr, OT_Ifc, 42}));

  map.GetSelection()->Clear();
  map.GetSelection()->SetSelectableTypes({OT_Point});
  map.SetViewType(GSV_Orbital);
  map.OnTap(400, 240, false);  // on the line between the two triangles
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 0);
  ASSERT_TRUE(map.GetSnapManager()->HasCurrent());
  EXPECT_EQ(map.GetSnapManager()->GetCurrentElements()[0] / 10, 42u);
  map.GetSnapManager()->Clear();
  map.HideObjects({{nullptr, OT_Ifc, 42}});
  EXPECT_TRUE(map.GetScene().GetItems(GSV_Plan).empty());
}

TEST_F(MapTestC, DrawingsOfTheDataJobAreDrawnBelowAndPicked) {
  ODM::DbDatabaseC* data = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Drawings";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "site.dxf") << "0\nSECTION\n2\nENTITIES\n"
                                        "0\nLINE\n8\nKerb\n62\n1\n10\n0\n20\n5\n11\n40\n21\n5\n"
                                        "0\nTEXT\n8\nNotes\n10\n10\n20\n6\n1\nGate\n0\nENDSEC\n0\nEOF\n";
  ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob);
  map.AddView(GSV_Plan);
  map.OnViewShown(true);
  const auto items = map.GetScene().GetItems(GSV_Plan);
  ASSERT_EQ(items.size(), 2u);
  EXPECT_EQ(items[0].argb, 0xFFFF0000u);
  EXPECT_EQ(items[1].label, StringC(L"Gate"));
  TapAt({5, 10, 0});
  ASSERT_EQ(map.GetSelection()->GetItemCount(), 1);
  EXPECT_EQ(map.GetSelection()->GetItem(0).GetObjectType(), OT_CadLine) << "not the text beside it";

  const auto& layers = RCL::DrawingC::GetAll().front()->GetLayers();
  RCL::DrawingC::HideLayers({layers[0].id});
  EXPECT_EQ(map.GetScene().GetItems(GSV_Plan).size(), 1u);
  ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob);
  EXPECT_EQ(map.GetScene().GetItems(GSV_Plan).size(), 1u) << "it is hidden in the newer drawing, too";
  map.ZoomAll();
  EXPECT_EQ(map.GetScene().GetViewport(GSV_Plan).northing, 6) << "in the middle of what shows";
  RCL::DrawingC::HideLayers({});
  map.ZoomAll();
  map.SetVisibleLayers({17});  // of a road: drawings stay
  EXPECT_EQ(map.GetScene().GetItems(GSV_Plan).size(), 2u);
}
}
