#pragma once
#include "base/Std.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"
#include "base/RefCount.h"

namespace ABL {
class AppLibrariesC {                          // what the field software's main program uses
 public:
  static bool Load(const std::filesystem::path& library);   // dlopen; static initialisers register factories and text names
  static int  LoadAll(const std::filesystem::path& folder); // apps first, then the sensor modules (they link against their app)
  static bool Start(int appId);                // calls the exported `Start<appId>`; also for apps without a command factory. ScriptC's starter
  static void UnloadAll();                     // reverse order; only after every app has closed
};
int RunApplication(std::unique_ptr<GUI::ApplicationC> app, std::unique_ptr<class DefaultExecuteTesterC> tester, int appId);
                                               // the last call of every `extern "C" int Start<appId>(int, int)`, which returns its result
}

namespace ABL {
class DefaultExecuteTesterC {                  // "may this app start?"; copyable; apps derive from it and mostly forward
 public:
  virtual ~DefaultExecuteTesterC();  virtual bool CanExecute() const;    // const, unlike the command's
  void SetCommandId(int id);  int GetCommandId() const;     // set by the registry before it asks
  void Prepare(int quiet);  bool IsQuiet() const;           // quiet: answer only, show no message. Menus prepare with 1
};

class ApplicationCommandHandlerC {             // test and execution of one number, supplied by an object that lives elsewhere
 public:                                       // (the road map handler uses it with number 1000000)
  explicit ApplicationCommandHandlerC(int commandId);  virtual ~ApplicationCommandHandlerC();
  virtual bool CanExecute();  virtual bool Execute();
};

class CommandFactoryI {
 public:
  virtual ~CommandFactoryI();
  virtual bool IsEnabled() const;              // false: offered nowhere
  virtual std::unique_ptr<UTL::CommandI> CreateCommandObject() = 0;
  virtual std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() = 0;
  int GetCommandId() const;  int GetTextToken() const;  int GetKind() const;  unsigned GetCategory() const;
};

template<class AppT, int Id, class TesterT = DefaultExecuteTesterC>
class ApplicationCommandFactoryC : public CommandFactoryI {    // one static object per app library: registers under Id while it lives; kind 2, texts of app Id
 public: ApplicationCommandFactoryC() { VIREO_TODO(); }  ~ApplicationCommandFactoryC() { VIREO_TODO(); }  std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() override { VIREO_TODO(); }
  std::unique_ptr<UTL::CommandI> CreateCommandObject() override { VIREO_TODO(); } };   // its command makes an AppT and a TesterT and calls RunApplication. The further arguments of apps do not exist

class CommandFactoryContainerC {
 public:
  static CommandFactoryContainerC* Instance();
  bool Register(int id, CommandFactoryI*);  void Unregister(int id);
  CommandFactoryI* GetFactory(int id) const;                // null when nobody offers the number
  std::unique_ptr<UTL::CommandI> CreateCommandObject(int id);   // null likewise; caller asks CanExecute(), then Execute()
  bool ExecuteCommand(int id);                 // all three steps; false when missing, refused or failed. Apps assert the result
};
}

namespace ABL {
class ControllerFactoryI { public: virtual ~ControllerFactoryI();  virtual std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC* model) = 0; };
template<class CtrlT, int Id> class ControllerFactoryC : public ControllerFactoryI {       // registers under Id while it lives
 public: ControllerFactoryC() { VIREO_TODO(); }  ~ControllerFactoryC() { VIREO_TODO(); }  std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC*) override { VIREO_TODO(); } };
class ControllerFactoryContainerC {            // not to be mixed up with the class of this name in the split apps' own namespaces
 public:
  static ControllerFactoryContainerC* Instance();
  bool Register(int id, ControllerFactoryI*);  void Unregister(int id);
  std::unique_ptr<GUI::ControllerC> Create(int id, GUI::ModelC* model = nullptr);  // null when nobody offers the number
};
}

namespace ABL {
class ControlFactoryContainerC {
 public:
  static ControlFactoryContainerC* Instance();
  std::unique_ptr<GUI::ComboLineCtrlC> Create(int kind, GUI::ModelC* model = nullptr);
  using MakerT = std::function<std::unique_ptr<GUI::ComboLineCtrlC>(GUI::ModelC*)>;
  bool Register(int kind, int captionToken, MakerT);  void Unregister(int kind);
  struct InfoItemT { int AppId, Token; };
  const InfoItemT* FindInfoItem(int kind, int appId) const;    // caption of an information line; null when unknown
};
enum { SMC_TYP_UnusedLine = 0, SMC_TYP_Separator = 1 };        // placeholders of information pages; texts 8612 and 8611
}

namespace ABL {
class BusinessI { public: virtual ~BusinessI(); };
class BusinessFactoryI { public: virtual ~BusinessFactoryI(); virtual std::shared_ptr<BusinessI> CreateShared() = 0;
  virtual std::unique_ptr<BusinessI> Create() = 0;  virtual bool IsPermitted() const; };            // false: both give null
template<class T, int Id> class BusinessFactoryC : public BusinessFactoryI {                        // registers under Id while it lives
 public: BusinessFactoryC() { VIREO_TODO(); }  ~BusinessFactoryC() { VIREO_TODO(); }  std::shared_ptr<BusinessI> CreateShared() override { VIREO_TODO(); }  std::unique_ptr<BusinessI> Create() override { VIREO_TODO(); } };
class BusinessContainerC { public: static BusinessContainerC* Instance(); bool Register(int, BusinessFactoryI*); void Unregister(int);
  bool GetBusiness(int id, std::shared_ptr<BusinessI>& out); };                                     // a new object each time
struct InterfaceAccessorC { static class IfcEngineI* GetIfcEngine();  static void SetIfcEngine(class IfcEngineI*); };   // null until an IFC model was read
class DataExchangeC {                          // named values between a starter and a controller it does not link to
 public:
  virtual ~DataExchangeC();                    // controllers reach it by dynamic_cast from a model
  void Set(const char*, bool), Set(const char*, int), Set(const char*, double), Set(const char*, const StringC&), Set(const char*, const wchar_t*);   // a literal must not become a bool
  bool Get(const char*, bool&) const, Get(const char*, int&) const, Get(const char*, double&) const, Get(const char*, StringC&) const;   // false, output untouched: missing or of another kind
};
}
