#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace XML {
class DocObjectC : public virtual RGCRefCntC {};

class XMLDocObjectC : public DocObjectC {
 public:
  XMLDocObjectC();
  ~XMLDocObjectC() override;
  virtual void SetAttribute(const char* name, const StringC& value);  // order of first setting is kept
  virtual const StringC* GetAttribute(const char* name) const;        // null: absent
  virtual void SetTag(const char*);
  virtual std::string GetTag() const;
  // available before the children are read
  virtual void SetText(const StringC&);
  virtual StringC GetText() const;
  virtual void AddChild(Ptr<XMLDocObjectC>);
  const std::vector<Ptr<XMLDocObjectC>>& GetChildren() const;
  virtual bool Write(class WriterC&) const;  // the element and its subtree
  virtual void SetReaderValue(int);          // the element's depth; apps only keep it
  class ReaderC* GetReader() const;          // null for elements not made by a reader

 protected:
  bool m_bError = false;

 private:
  friend class ReaderC;
  struct OriginT;  // where the reader made it
  std::string m_tag;
  StringC m_text;
  std::vector<std::pair<std::string, StringC>> m_attributes;
  std::vector<Ptr<XMLDocObjectC>> m_children;
  std::shared_ptr<OriginT> m_origin;
};

// element of any tag; apps derive from this one
class AnyXMLDocObjectC : public XMLDocObjectC {};

using FactoryT = XMLDocObjectC* (*)();

class ReaderC {
 public:
  // a missing file shows in ReadRoot
  explicit ReaderC(const StringC& path);
  ~ReaderC();
  void Register(const char* tag, FactoryT);  // null removes; nothing nests: removal is final
  void SetDefault(FactoryT);                 // for every other tag
  Ptr<XMLDocObjectC> ReadRoot();             // empty: missing, unreadable, malformed. Never throws
  Ptr<XMLDocObjectC> FirstChild(const XMLDocObjectC& parent);
  Ptr<XMLDocObjectC> NextChild(const XMLDocObjectC& parent);
  StringC GetError() const;
  void Close();
  ReaderC(const ReaderC&) = delete;
  ReaderC& operator=(const ReaderC&) = delete;

 private:
  friend class XMLDocObjectC;
  struct StateT;
  Ptr<XMLDocObjectC> Make(void* node, int depth);
  std::shared_ptr<StateT> m;
};

// with declaration and line breaks. The file is there when the root's Write has returned true
class WriterC {
 public:
  explicit WriterC(const StringC& path);
  bool IsOpen() const;
  ~WriterC();

 private:
  friend class XMLDocObjectC;
  struct StateT;
  std::shared_ptr<StateT> m;
};

std::string EscapeUtf8(std::wstring_view);                                              // & < > " '
constexpr const char* TES_SCHEMA_BASE = "http://schema.tessel.example/schema/TesXML-";  // + "1.8"
}
