#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"

namespace ABL {
// what the field software's main program uses
class AppLibrariesC {
 public:
  // dlopen; static initialisers register factories and text names
  static bool Load(const std::filesystem::path& library);
  // apps first, then the sensor modules (they link against their app)
  static int LoadAll(const std::filesystem::path& folder);
  // calls the exported `Start<appId>`; also for apps without a command factory. ScriptC's starter
  static bool Start(int appId);
  static void UnloadAll();  // reverse order; only after every app has closed

  struct AppT {
    int Id;
    StringC Deliverable;
  };

  // what can be started of the loaded libraries, by id; the deliverable is the name of the library
  static std::vector<AppT> GetApps();
  static StringC GetName(int appId);  // as shown to the user: text 1 of the app, else 0
};

int RunApplication(std::unique_ptr<GUI::ApplicationC> app, std::unique_ptr<class DefaultExecuteTesterC> tester,
                   int appId);
// the last call of every `extern "C" int Start<appId>(int, int)`, which returns its result
}

namespace ABL {
// "may this app start?"; copyable; apps derive from it and mostly forward
class DefaultExecuteTesterC {
 public:
  // const, unlike the command's
  virtual ~DefaultExecuteTesterC();
  virtual bool CanExecute() const;
  // set by the registry before it asks
  void SetCommandId(int id);
  int GetCommandId() const;
  // quiet: answer only, show no message. Menus prepare with 1
  void Prepare(int quiet);
  bool IsQuiet() const;

 private:
  int m_commandId = 0;
  bool m_quiet = false;
};

class CommandFactoryI {
 public:
  virtual ~CommandFactoryI();
  virtual bool IsEnabled() const;  // false: offered nowhere
  virtual std::unique_ptr<UTL::CommandI> CreateCommandObject() = 0;
  virtual std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() = 0;
  // Why its command cannot run now, in the user's words. Empty: it can, or it tells by itself.
  virtual StringC GetRefusal() const;
  int GetCommandId() const;
  int GetTextToken() const;
  int GetKind() const;
  unsigned GetCategory() const;

 protected:
  explicit CommandFactoryI(int textToken = 1, int kind = 2) : m_textToken(textToken), m_kind(kind) {}

 private:
  friend class CommandFactoryContainerC;
  int m_commandId = 0, m_textToken, m_kind;
};

class CommandFactoryContainerC {
 public:
  static CommandFactoryContainerC* Instance();
  bool Register(int id, CommandFactoryI*);  // false: the number is taken, the first one stays
  // with a factory: only while the number is this one's
  void Unregister(int id, const CommandFactoryI* = nullptr);
  CommandFactoryI* GetFactory(int id) const;  // null when nobody offers the number
  std::vector<int> GetIds() const;            // every number that is offered, ascending
  // null likewise; caller asks CanExecute(), then Execute()
  std::unique_ptr<UTL::CommandI> CreateCommandObject(int id);
  // all three steps; false when missing, refused or failed. The user reads why it was refused; apps assert the result
  bool ExecuteCommand(int id);

 private:
  std::map<int, CommandFactoryI*> m_factories;
};

// test and execution of one number, supplied by an object that lives elsewhere
class ApplicationCommandHandlerC {
 public:  // (the road map handler uses it with number 1000000)
  explicit ApplicationCommandHandlerC(int commandId);
  virtual ~ApplicationCommandHandlerC();
  ApplicationCommandHandlerC(const ApplicationCommandHandlerC&) = delete;
  ApplicationCommandHandlerC& operator=(const ApplicationCommandHandlerC&) = delete;
  virtual bool CanExecute();
  virtual bool Execute();

 private:
  std::unique_ptr<CommandFactoryI> m_factory;
};

// a number that a function serves: the host's own commands. Registers while it lives
class FunctionCommandFactoryC : public CommandFactoryI {
 public:
  using FunctionT = std::function<bool()>;
  FunctionCommandFactoryC(int id, FunctionT execute, FunctionT canExecute = {}, int textToken = 0);
  ~FunctionCommandFactoryC();
  std::unique_ptr<UTL::CommandI> CreateCommandObject() override;
  std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() override;

 private:
  int m_id;
  FunctionT m_execute, m_canExecute;
};

using ApplicationMakerT = std::function<std::unique_ptr<GUI::ApplicationC>()>;
// runs the app; the tester is asked first
std::unique_ptr<UTL::CommandI> MakeStartCommand(int appId, std::unique_ptr<DefaultExecuteTesterC>, ApplicationMakerT);

template <class AppT, int Id, class TesterT = DefaultExecuteTesterC>
// one static object per app library: registers under Id while it lives; kind 2, texts of app Id
class ApplicationCommandFactoryC : public CommandFactoryI {
 public:
  ApplicationCommandFactoryC() { CommandFactoryContainerC::Instance()->Register(Id, this); }

  ~ApplicationCommandFactoryC() { CommandFactoryContainerC::Instance()->Unregister(Id, this); }

  std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() override { return std::make_unique<TesterT>(); }

  std::unique_ptr<UTL::CommandI> CreateCommandObject() override {
    return MakeStartCommand(Id, CreateExecuteTester(), [] { return std::make_unique<AppT>(); });
  }
};

// its command makes an AppT and a TesterT and calls RunApplication. The further arguments of apps do not exist
}

namespace ABL {
class ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC* model) = 0;
};

// not to be mixed up with the class of this name in the split apps' own namespaces
class ControllerFactoryContainerC {
 public:
  static ControllerFactoryContainerC* Instance();
  bool Register(int id, ControllerFactoryI*);
  void Unregister(int id, const ControllerFactoryI* = nullptr);
  // null when nobody offers the number
  std::unique_ptr<GUI::ControllerC> Create(int id, GUI::ModelC* model = nullptr);

 private:
  std::map<int, ControllerFactoryI*> m_factories;
};

// registers under Id while it lives
template <class CtrlT, int Id>
class ControllerFactoryC : public ControllerFactoryI {
 public:
  ControllerFactoryC() { ControllerFactoryContainerC::Instance()->Register(Id, this); }

  ~ControllerFactoryC() { ControllerFactoryContainerC::Instance()->Unregister(Id, this); }

  std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC* model) override {
    // braces: a pointer does not become a bool
    if constexpr (requires { CtrlT{model}; })
      return std::make_unique<CtrlT>(model);
    else
      return std::make_unique<CtrlT>();
  }
};
}

namespace ABL {
class ControlFactoryContainerC {
 public:
  static ControlFactoryContainerC* Instance();
  std::unique_ptr<GUI::ComboLineCtrlC> Create(int kind, GUI::ModelC* model = nullptr);
  using MakerT = std::function<std::unique_ptr<GUI::ComboLineCtrlC>(GUI::ModelC*)>;
  bool Register(int kind, int captionToken, MakerT);
  void Unregister(int kind);

  struct InfoItemT {
    int AppId, Token;
  };

  // caption of an information line; null when unknown
  const InfoItemT* FindInfoItem(int kind, int appId) const;
  // every line that can be put on an information page, the placeholders included
  std::vector<int> GetKinds() const;

 private:
  struct EntryT {
    InfoItemT Caption;
    MakerT Make;
  };

  std::map<int, EntryT> m_lines;
};

// placeholders of information pages; texts 8612 and 8611
enum { SMC_TYP_UnusedLine = 0, SMC_TYP_Separator = 1 };
}

namespace ABL {
class BusinessI {
 public:
  virtual ~BusinessI();
};

class BusinessFactoryI {
 public:
  virtual ~BusinessFactoryI();
  virtual std::shared_ptr<BusinessI> CreateShared() = 0;
  // false: both give null
  virtual std::unique_ptr<BusinessI> Create() = 0;
  virtual bool IsPermitted() const;
};

class BusinessContainerC {
 public:
  static BusinessContainerC* Instance();
  bool Register(int, BusinessFactoryI*);
  void Unregister(int, const BusinessFactoryI* = nullptr);
  bool GetBusiness(int id, std::shared_ptr<BusinessI>& out);  // a new object each time

 private:
  std::map<int, BusinessFactoryI*> m_factories;
};

// registers under Id while it lives
template <class T, int Id>
class BusinessFactoryC : public BusinessFactoryI {
 public:
  BusinessFactoryC() { BusinessContainerC::Instance()->Register(Id, this); }

  ~BusinessFactoryC() { BusinessContainerC::Instance()->Unregister(Id, this); }

  std::shared_ptr<BusinessI> CreateShared() override { return Create(); }

  std::unique_ptr<BusinessI> Create() override { return IsPermitted() ? std::make_unique<T>() : nullptr; }
};

// null until an IFC model was read
struct InterfaceAccessorC {
  static class IfcEngineI* GetIfcEngine();
  static void SetIfcEngine(class IfcEngineI*);
  // called before each answer, so that it fits the present data job
  static void SetIfcSource(void (*update)());
};

// named values between a starter and a controller it does not link to
class DataExchangeC {
 public:
  virtual ~DataExchangeC();  // controllers reach it by dynamic_cast from a model
  // a literal must not become a bool
  void Set(const char*, bool);
  void Set(const char*, int);
  void Set(const char*, double);
  void Set(const char*, const StringC&);
  void Set(const char*, const wchar_t*);
  // false, output untouched: missing or of another kind
  bool Get(const char*, bool&) const;
  bool Get(const char*, int&) const;
  bool Get(const char*, double&) const;
  bool Get(const char*, StringC&) const;

 private:
  std::map<std::string, std::variant<bool, int, double, StringC>, std::less<>> m_values;
  template <class T>
  bool Read(const char* name, T& value) const;
};
}
