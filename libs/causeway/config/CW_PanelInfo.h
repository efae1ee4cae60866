#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// Titles of the library's screens; some depend on the active kind of set-out.
class PanelInfoC {
 public:
  virtual ~PanelInfoC();
  virtual const StringC& GetTitle(int panelId);  // until the next call; empty: the panel has none

 private:
  StringC m_title;
};

// What the screens for viewing and editing a design say about a layer.
class PanelInfoViewEditC {
 public:
  virtual ~PanelInfoViewEditC();
  virtual StringC GetNumStringlineStr() const;
  virtual size_t GetNumStringlines(const Ptr<RCL::LayerC>&) const;  // without the centreline
  virtual StringC GetChainagePromptStr(const Ptr<RCL::LayerC>&) const;
  virtual StringC GetChainagePageStr(const Ptr<RCL::LayerC>&) const;
  virtual bool IsLayerPageVisible() const;
  virtual bool IsLinesPageVisible() const;
};
}
