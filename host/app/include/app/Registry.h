#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "gui/Application.h"
#include "gui/ComboLine.h"

// What modules and apps offer to each other by number, without linking to each other. Each registers a static object
// while it is loaded. The host's own numbers stand in app/HostNumbers.h.
namespace ABL {
// The loaded app libraries.
class AppLibrariesC {
 public:
  static bool Load(const std::filesystem::path& library);
  // Apps first, then the sensor modules, which link against their app. Answers how many.
  static int LoadAll(const std::filesystem::path& folder);

  static bool Start(int appId);  // also apps without a command factory

  struct AppT {
    int Id;
    StringC Deliverable;  // the name of the library; empty: linked into the program
  };

  static std::vector<AppT> GetApps();  // what can be started, by id
  static StringC GetName(int appId);   // as shown to the user
  // As its build file names it, one of VIREO_GROUPS in cmake/Vireo.cmake: "Exports". Empty: none.
  static const std::string& GetGroup(int appId);
  // The names of those that run: "Survey, Stake out". but: the one that asks.
  static StringC GetRunning(int firstId, int lastId, int but = 0);
  static bool NeedsJob(int appId);  // works in the measuring job; also for the host's own
};

// False: there is no measuring job, and the user has read it.
bool HasJobInUse();

// The last call of a start function, which returns its result. Asks the tester first.
int RunApplication(std::unique_ptr<GUI::ApplicationC> app, std::unique_ptr<class DefaultExecuteTesterC> tester,
                   int appId);

void TellToCloseApps(int but = 0);  // all that run, by name

// ---- Commands: everything that a menu can start

// May this app start now? Apps derive from it.
class DefaultExecuteTesterC {
 public:
  virtual ~DefaultExecuteTesterC();
  virtual bool CanExecute() const;

  // Both set before it is asked. Quiet: answer only, show no message.
  void SetCommandId(int id);
  int GetCommandId() const;
  void Prepare(int quiet);
  bool IsQuiet() const;

 private:
  int m_commandId = 0;
  bool m_quiet = false;
};

// Makes the command of one number.
class CommandFactoryI {
 public:
  virtual ~CommandFactoryI();
  virtual bool IsEnabled() const;  // false: offered nowhere
  virtual std::unique_ptr<UTL::CommandI> CreateCommandObject() = 0;
  virtual std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() = 0;
  // Why its command cannot run now, in the user's words. Empty: it can, or it tells by itself.
  virtual StringC GetRefusal() const;
  int GetCommandId() const;
  int GetTextToken() const;  // of its name in menus; the catalogue is that of the app with this number
  int GetKind() const;       // 1 station setup, 2 app

 protected:
  explicit CommandFactoryI(int textToken = 1, int kind = 2) : m_textToken(textToken), m_kind(kind) {}

 private:
  friend class CommandFactoryContainerC;
  int m_commandId = 0, m_textToken, m_kind;
};

class CommandFactoryContainerC {
 public:
  static CommandFactoryContainerC* Instance();

  // Makes the command, asks it and runs it. False: nobody offers the number, it failed, or it was refused, and the user
  // has read why.
  bool ExecuteCommand(int id);
  // Null when nobody offers the number. The caller asks CanExecute, then calls Execute.
  std::unique_ptr<UTL::CommandI> CreateCommandObject(int id);
  CommandFactoryI* GetFactory(int id) const;
  std::vector<int> GetIds() const;  // every number that is offered, ascending

  bool Register(int id, CommandFactoryI*);  // false: the number is taken, the first one stays
  // With a factory: only while the number is this one's.
  void Unregister(int id, const CommandFactoryI* = nullptr);

 private:
  std::map<int, CommandFactoryI*> m_factories;
};

// Test and execution of one number, supplied by an object that lives elsewhere. Registers while it lives.
class ApplicationCommandHandlerC {
 public:
  explicit ApplicationCommandHandlerC(int commandId);
  virtual ~ApplicationCommandHandlerC();
  ApplicationCommandHandlerC(const ApplicationCommandHandlerC&) = delete;
  ApplicationCommandHandlerC& operator=(const ApplicationCommandHandlerC&) = delete;
  virtual bool CanExecute();
  virtual bool Execute();

 private:
  std::unique_ptr<CommandFactoryI> m_factory;
};

// A number that a function serves. Registers while it lives.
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
// Its command runs the app; the tester is asked first.
std::unique_ptr<UTL::CommandI> MakeStartCommand(int appId, std::unique_ptr<DefaultExecuteTesterC>, ApplicationMakerT);

// Starts an app under its id. BRANN_APP of brannlib/run/BRANN_App.h makes the one static object that an app needs.
template <class AppT, int Id, class TesterT = DefaultExecuteTesterC>
class ApplicationCommandFactoryC : public CommandFactoryI {
 public:
  ApplicationCommandFactoryC() { CommandFactoryContainerC::Instance()->Register(Id, this); }

  ~ApplicationCommandFactoryC() { CommandFactoryContainerC::Instance()->Unregister(Id, this); }

  std::unique_ptr<DefaultExecuteTesterC> CreateExecuteTester() override { return std::make_unique<TesterT>(); }

  std::unique_ptr<UTL::CommandI> CreateCommandObject() override {
    return MakeStartCommand(Id, CreateExecuteTester(), [] { return std::make_unique<AppT>(); });
  }
};

// ---- Controllers: screens to show inside one's own app

class ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual std::unique_ptr<GUI::ControllerC> Create(GUI::ModelC* model) = 0;
};

class ControllerFactoryContainerC {
 public:
  static ControllerFactoryContainerC* Instance();
  // Null when nobody offers the number.
  std::unique_ptr<GUI::ControllerC> Create(int id, GUI::ModelC* model = nullptr);
  bool Register(int id, ControllerFactoryI*);
  void Unregister(int id, const ControllerFactoryI* = nullptr);

 private:
  std::map<int, ControllerFactoryI*> m_factories;
};

// Offers CtrlT under Id while it lives: made with the model where it takes one.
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

// ---- Control lines: ready-made lines for pages of one's own and for the user's information pages

class ControlFactoryContainerC {
 public:
  static ControlFactoryContainerC* Instance();
  // Null for an unknown kind, or a model of the wrong class.
  std::unique_ptr<GUI::ComboLineCtrlC> Create(int kind, GUI::ModelC* model = nullptr);
  using MakerT = std::function<std::unique_ptr<GUI::ComboLineCtrlC>(GUI::ModelC*)>;
  bool Register(int kind, int captionToken, MakerT);
  void Unregister(int kind);

  struct InfoItemT {
    int AppId, Token;
  };

  const InfoItemT* FindInfoItem(int kind, int appId) const;  // caption of an information line; null when unknown
  std::vector<int> GetKinds() const;  // every line that can stand on an information page, the placeholders included

 private:
  struct EntryT {
    InfoItemT Caption;
    MakerT Make;
  };

  std::map<int, EntryT> m_lines;
};

// Placeholders of information pages.
enum { SMC_TYP_UnusedLine = 0, SMC_TYP_Separator = 1 };

// ---- Business objects: services without a screen

class BusinessI {
 public:
  virtual ~BusinessI();
};

class BusinessFactoryI {
 public:
  virtual ~BusinessFactoryI();
  virtual std::shared_ptr<BusinessI> CreateShared() = 0;
  virtual std::unique_ptr<BusinessI> Create() = 0;
  virtual bool IsPermitted() const;  // false: both give null
};

class BusinessContainerC {
 public:
  static BusinessContainerC* Instance();
  bool GetBusiness(int id, std::shared_ptr<BusinessI>& out);  // a new object each time
  bool Register(int, BusinessFactoryI*);
  void Unregister(int, const BusinessFactoryI* = nullptr);

 private:
  std::map<int, BusinessFactoryI*> m_factories;
};

// Offers T under Id while it lives.
template <class T, int Id>
class BusinessFactoryC : public BusinessFactoryI {
 public:
  BusinessFactoryC() { BusinessContainerC::Instance()->Register(Id, this); }

  ~BusinessFactoryC() { BusinessContainerC::Instance()->Unregister(Id, this); }

  std::shared_ptr<BusinessI> CreateShared() override { return Create(); }

  std::unique_ptr<BusinessI> Create() override { return IsPermitted() ? std::make_unique<T>() : nullptr; }
};

// The building models of the data job.
struct InterfaceAccessorC {
  static class IfcEngineI* GetIfcEngine();  // null until a model was read
  static void SetIfcEngine(class IfcEngineI*);
  // Called before each answer, so that it fits the present data job.
  static void SetIfcSource(void (*update)());
};

// Named values between a starter and a controller that it does not link to: a model that is one, too.
class DataExchangeC {
 public:
  virtual ~DataExchangeC();
  void Set(const char*, bool);
  void Set(const char*, int);
  void Set(const char*, double);
  void Set(const char*, const StringC&);
  void Set(const char*, const wchar_t*);  // a literal must not become a bool
  // False, output untouched: missing or of another kind.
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
