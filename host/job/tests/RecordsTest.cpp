#include "JobTest.h"
#include "job/Codes.h"

namespace ODM {
TEST_F(JobTest, FieldsComeBackAsWritten) {
  using V = DbVariantC;
  constexpr double inf = std::numeric_limits<double>::infinity();
  const DbTechnicalPointRefC point = job->StoreMeasuredPoint(Measured(L"1")).point;
  const std::vector<V> values = {V(),
                                 V(V::VT_Char, 'x'),
                                 V(V::VT_UChar, 200),
                                 V(V::VT_Short, -5),
                                 V(V::VT_UShort, 65535),
                                 V(V::VT_Long, -123456),
                                 V(V::VT_ULong, 4000000000u),
                                 V(V::VT_Float, 1.5f, V::U_Angle),
                                 V(V::VT_Real, 60000.123456789, V::U_Time),
                                 V(V::VT_Real, NAN, V::U_Length),
                                 V(V::VT_Real, inf, 77),
                                 V(V::VT_Real, std::numeric_limits<double>::max()),
                                 V(StringC(L"Höhe \u0142 \U0001F600")),
                                 V(StringC()),
                                 V("narrow \xe4\x81"),
                                 V(true),
                                 V(point),
                                 V(V::VT_FeatureRef, 12),
                                 V(V::VT_ObjectRef, 13)};
  DbTransactionC guard;
  guard.Begin();
  const DbGenericResultRefC record = job->Add(DbGenericResultC("All", 2));
  for (size_t i = 0; i < values.size(); ++i) record->SetField(std::to_string(values.size() - i).c_str(), values[i]);
  guard.Save();
  guard.Abort();  // what was saved is read anew
  std::string name;
  V value;
  size_t i = 0;
  for (bool more = record->First(name, value); more; more = record->Next(name, value), ++i) {
    EXPECT_EQ(value, values[i]) << i;
    EXPECT_EQ(value.GetUnit(), values[i].GetUnit()) << i;
  }
  EXPECT_EQ(i, values.size());
  EXPECT_EQ(values[16].GetTechPointRef(), point);
  EXPECT_EQ(short(values[4].GetLong()), -1);
  EXPECT_EQ(V(StringC(L"12")).GetLong(), 0);
}

TEST_F(JobTest, AnAppFindsItsRecordAgain) {
  class AccessorC : public DbGenericResultAccessorC {
   public:
    const char* GetAccessorName() const override { return name; }
    void InitDefaults() override { StoreValue("made", DbVariantC(true)); }
    bool Has(const char* key) const {
      DbVariantC value;
      return ReadValue(key, value);
    }
    const char* name = "Mine";
  } accessor, nameless;
  nameless.name = "";

  DbTransactionC guard;
  guard.Begin();
  const DbApplicationRefC application = job->Add(DbApplicationC(L"Piles", 2, 16025));
  EXPECT_FALSE(accessor.AttachSettings(application, false));
  EXPECT_TRUE(accessor.AttachSettings(application));
  EXPECT_TRUE(accessor.Has("made"));
  EXPECT_FALSE(accessor.Has("other"));

  accessor.CreateNew();
  accessor.StoreValue("free", DbVariantC("x"));
  application->SetResults(accessor.GetResult());
  EXPECT_TRUE(accessor.AttachResults(application, false));
  EXPECT_TRUE(accessor.Has("free"));

  accessor.SetNumber("height", 1.5, DbVariantC::U_Length);
  accessor.SetText("note", L"wet");
  EXPECT_EQ(accessor.GetNumber("height"), 1.5);
  EXPECT_EQ(accessor.GetText("note"), StringC(L"wet"));
  EXPECT_TRUE(std::isnan(accessor.GetNumber("note")));
  EXPECT_TRUE(accessor.GetText("height").IsEmpty());
  accessor.SetNumber("height", NAN);
  EXPECT_FALSE(accessor.Has("height"));

  const DbPointResultRefC result = job->Create<DbPointResultC>();
  result->SetApplication(application);
  EXPECT_TRUE(application->HasPointResults());
  EXPECT_TRUE(accessor.Attach(result));
  EXPECT_TRUE(nameless.Attach(result));  // joins the record that is there
  nameless.StoreValue("joined", DbVariantC(true));
  EXPECT_TRUE(accessor.Has("joined"));

  EXPECT_TRUE(accessor.Attach(*job));
  EXPECT_EQ(accessor.GetResult(), &*job->FindGenericResult("Mine"));
  job->Create<DbGenericResultC>()->SetTypeName("Mine");
  DbGenericResultNameFilterC mine("Mine", 2);
  const DbGenericResultFilterListC filters{&mine};
  EXPECT_EQ(DbGenericResultExtentC(*job).Count(&filters), 2u);
  guard.Commit();
  EXPECT_EQ(job->FindApplication(L"Piles", 16025), application);

  accessor.Detach();
  EXPECT_FALSE(accessor.StoreValue("x", DbVariantC()));
  EXPECT_TRUE(QTN::AssertLogC::Take("m_result"));
}

TEST_F(JobTest, MeasuredPointWithAllThatBelongsToIt) {
  DbTransactionC guard;
  guard.Begin();
  const DbApplicationRefC application = job->Add(DbApplicationC(L"Survey", 2, 16020));
  const DbCodeDescriptorRefC code = job->Create<DbCodeDescriptorC>();
  code->SetName(L"TREE");
  for (const wchar_t* name : {L"kind", L"girth"}) {
    const DbCodeAttributeDescriptorRefC attribute = job->Create<DbCodeAttributeDescriptorC>();
    attribute->SetCodeDescriptor(code);
    attribute->SetName(name);
    attribute->SetDefaultValue(DbVariantC(StringC(L"?")));
    EXPECT_EQ(ErrorOf([&] { attribute->SetName(L"kind"); }), name[0] == 'k' ? 0 : int(DbErrorC::EC_Constraint));
  }
  MeasuredPointS m = Measured(L"T1");
  m.application = application;
  m.codes = {code};
  m.attributes = {DbVariantC(StringC(L"oak"))};
  m.annotations[2] = L"@ATY@5";
  m.role = "WP_StationWizardPos";
  m.measResults.emplace_back("Face").SetField("n", DbVariantC(DbVariantC::VT_Long, 2));
  m.reserved.point = job->Reserve<DbTechnicalPointC>();
  EXPECT_FALSE(m.reserved.point.IsInDB());
  const StoredPointS stored = job->StoreMeasuredPoint(m);
  guard.Commit();

  EXPECT_EQ(stored.point, m.reserved.point);
  EXPECT_TRUE(m.reserved.point.IsInDB());
  EXPECT_EQ(stored.point->GetPointId(), StringC(L"T1"));
  EXPECT_EQ(stored.point->GetTime(), 60000.25);
  EXPECT_EQ(stored.measurement->GetResultTechPoint(), stored.point);
  EXPECT_EQ(stored.measurement->GetMeasData().GetSlopeDist(), 12.345);
  EXPECT_TRUE(stored.measurement->GetGenericResult("Face"));
  EXPECT_EQ(stored.result->GetRoleName(), "WP_StationWizardPos");
  EXPECT_EQ(application->GetStatus(), unsigned(DbApplicationC::AS_HasPointResults | DbApplicationC::AS_HasPoints |
                                               DbApplicationC::AS_HasMeasurements));

  DbCodeInstanceIteratorC codes;
  stored.point->GetCodeInstances().Select(codes);
  ASSERT_TRUE(codes.First());
  DbCodeAttributeInstanceIteratorC values;
  codes.GetCurrent()->GetAttributeInstances()->Select(values);
  ASSERT_EQ(values.Count(), 2u);
  EXPECT_EQ(values.GetCurrent()->GetValue().GetString(), StringC(L"oak"));
  values.Next();
  EXPECT_EQ(values.GetCurrent()->GetValue().GetString(), StringC(L"?"));

  StringC annotation;
  EXPECT_EQ(DbTechnicalPointGenResultAccessorC(stored.point).GetPointAnnotation(2, annotation), 0);
  EXPECT_EQ(annotation, StringC(L"@ATY@5"));

  guard.Begin();
  EXPECT_EQ(ErrorOf([&] { DbCodeDescriptorRefC(code).Delete(); }), DbErrorC::EC_Constraint);
  DbTechnicalPointRefC(stored.point).Delete();  // takes its name and codes along, and leaves the rest
  guard.Commit();
  EXPECT_TRUE(job->FindPoint(L"T1").IsNull());
  EXPECT_TRUE(DbCodeInstanceExtentC(*job).IsEmpty());
  EXPECT_TRUE(DbCodeAttributeInstanceExtentC(*job).IsEmpty());
  EXPECT_TRUE(stored.result.IsInDB());
  EXPECT_TRUE(stored.result->GetTechnicalPoint().IsNull());
  EXPECT_TRUE(stored.measurement->GetResultTechPoint().IsNull());
  EXPECT_FALSE(stored.point.IsNull());
  EXPECT_EQ(ErrorOf([&] { stored.point->GetTime(); }), DbErrorC::EC_NotFound);
}

TEST_F(JobTest, NamesOfPointsAreUnique) {
  DbTransactionC guard;
  guard.Begin();
  const DbAbstractPointRefC a = job->Create<DbAbstractPointC>(), b = job->Create<DbAbstractPointC>();
  EXPECT_TRUE(job->FindPoint(L"1").IsNull());  // both are written without a name
  a->SetPointId(L"1");
  EXPECT_EQ(ErrorOf([&] { b->SetPointId(L"1"); }), DbErrorC::EC_Constraint);
  b->SetPointId(L"2");
  guard.Commit();
  EXPECT_EQ(job->FindPoint(L"2"), b);
}

TEST_F(JobTest, AnIdBelongsToOneKindOfRecord) {
  const uint32_t id = job->StoreMeasuredPoint(Measured(L"1")).point.GetUniqueId();
  DbTransactionC guard;
  for (const bool commit : {false, true}) {
    guard.Begin();
    EXPECT_TRUE(job->Get<DbFeatureC>(id).IsNull());
    job->Get<DbTechnicalPointC>(id)->SetStatus(8);
    EXPECT_TRUE(job->Get<DbFeatureC>(id).IsNull());
    commit ? guard.Commit() : guard.Abort();
    guard.Begin();  // nothing of it is kept in memory
    guard.End();
    EXPECT_EQ(job->Get<DbTechnicalPointC>(id)->GetStatus(), commit ? 8u : 0u);
  }
}

TEST_F(JobTest, PointsAreFound) {
  DbTransactionC guard;
  guard.Begin();
  const auto add = [&](const wchar_t* id, int coordinateClass, double time, double east) {
    MeasuredPointS m = Measured(id, east);
    m.position.SetCoordinateClass(coordinateClass);
    m.time = time;
    m.annotations[2] = std::wstring(L"item ") + id;
    return job->StoreMeasuredPoint(m).point;
  };
  const auto a35 = add(L"a", 35, 10, 0), a15 = add(L"a", 15, 9, 1), a15b = add(L"a", 15, 11, 2),
             b = add(L"B", 35, 12, 40);
  ASSERT_EQ(DbTechnicalPointGenResultAccessorC(a35).SetPointAnnotation(2, L"Item \u00C4a"), 0);
  guard.Commit();
  EXPECT_EQ(job->FindTechnicalPoint(L"a", 255), a15b);
  EXPECT_EQ(job->FindTechnicalPoint(L"a", 32), a35);
  EXPECT_TRUE(job->FindTechnicalPoint(L"b", 255).IsNull());
  EXPECT_EQ(job->FindPoint(L"b", true), b->GetAbstractPoint());

  DbTechPointIdFilterC id(StringC(), 0);
  DbTechPointCoordinateClassFilterC measured(32);
  DbTechPointTimeRangeFilterC time(10, 11);
  DbTechPointAnnotationFilterC annotation(2, L"item", 1), exact(2, L"item B", 0), anyCase(2, L"ITEM b", 2);
  DbTechPointAnnotationFilterC anyLetter(2, L"item \u00E4A", 2);
  DbTechPointBoxFilterC box({0, 1, 0}, {1000, 40, 100});
  SDI::PositionC centre = b->GetPosition();
  DbTechPointDistanceFilterC near(centre, 39);
  using IdsT = std::vector<uint32_t>;
  const auto select = [&](std::initializer_list<FilterC<DbTechnicalPointC>*> filters, int key = 0) {
    DbTechnicalPointIteratorC it;
    const DbTechnicalPointFilterListC list(filters);
    const DbTechnicalPointSortCriterionC sort(false, key);
    DbTechnicalPointExtentC(*job).Select(it, &list, &sort);
    IdsT ids;
    for (bool more = it.First(); more; more = it.Next()) ids.push_back(it.GetCurrent().GetUniqueId());
    return ids;
  };
  const auto ids = [](std::initializer_list<DbTechnicalPointRefC> points) {
    IdsT ids;
    for (const auto& p : points) ids.push_back(p.GetUniqueId());
    return ids;
  };
  EXPECT_EQ(select({&id, &measured}), ids({a35, b}));
  EXPECT_EQ(select({&time}), ids({a35, a15b}));
  EXPECT_EQ(select({&annotation}, 2), ids({a15, a15b, b}));
  EXPECT_EQ(select({&exact}), ids({b}));
  EXPECT_EQ(select({&anyCase}), ids({b}));
  EXPECT_EQ(select({&anyLetter}), ids({a35}));
  EXPECT_EQ(select({&box}), ids({a15, a15b, b}));
  EXPECT_EQ(select({&near}, 4), ids({b, a15b, a15}));
  id = DbTechPointIdFilterC(L"b", 1);
  EXPECT_EQ(select({&id}), ids({b}));
  DbTechPointIdBeginningFilterC beginning(L"a");
  DbTechPointNextIdFilterC before(L"a", true), behind(L"B", false);
  EXPECT_EQ(select({&beginning}), ids({a35, a15, a15b}));
  EXPECT_EQ(select({&before}), ids({b}));
  EXPECT_EQ(select({&behind}), ids({a35, a15, a15b}));
}
}
