#include "Documents.h"

#include <QMetaProperty>
#include <QMouseEvent>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWidget>
#include <QQuickWindow>

#include "ScreenView.h"
#include "Text.h"
#include "gui/Declarative.h"

namespace WND {
namespace {
using ValueT = GUI::DeclarativeCtrlC::ValueT;

QVariant ToVariant(const ValueT& value) {
  return std::visit(
      [](const auto& v) -> QVariant {
        using T = std::decay_t<decltype(v)>;
        if constexpr (std::is_same_v<T, std::monostate>)
          return {};
        else if constexpr (std::is_same_v<T, StringC>)
          return ToQt(v);
        else if constexpr (std::is_same_v<T, std::string>)
          return QString::fromStdString(v);
        else
          return v;
      },
      value);
}

// As the type that the control registered.
ValueT FromVariant(const QVariant& variant, const ValueT& as) {
  if (std::holds_alternative<bool>(as)) return variant.toBool();
  if (std::holds_alternative<int>(as)) return variant.toInt();
  if (std::holds_alternative<double>(as)) return variant.toDouble();
  if (std::holds_alternative<std::string>(as)) return variant.toString().toStdString();
  return StringC(variant.toString().toStdWString());
}

// Not a number is a value like others here: no marker.
bool IsSame(const ValueT& a, const ValueT& b) {
  const double *x = std::get_if<double>(&a), *y = std::get_if<double>(&b);
  return a == b || (x && y && std::isnan(*x) && std::isnan(*y));
}
}

struct DocumentsC::DocumentT {
  QQuickWidget widget;
  StringC url;
  std::vector<std::unique_ptr<QTimer>> changes;  // one a property: wakes when the document has changed it
  std::map<int, ValueT> values;                  // as control and document had them last
  explicit DocumentT(QWidget* parent) : widget(parent) {}
};

DocumentsC::DocumentsC(ScreenViewC& view) : m_view(view) {
  QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);  // gauges and menus: no graphics driver needed
}
DocumentsC::~DocumentsC() = default;

void DocumentsC::Load(DocumentT& document, GUI::DeclarativeCtrlC& ctrl) {
  document.url = ctrl.GetUrl();
  document.widget.setResizeMode(QQuickWidget::SizeRootObjectToView);
  document.widget.setFocusPolicy(Qt::NoFocus);
  document.widget.setSource(QUrl::fromLocalFile(ToQt(ctrl.GetUrl())));
  QObject* root = document.widget.rootObject();
  if (!root) return;
  for (const int index : ctrl.GetProperties()) {
    const QMetaObject* type = root->metaObject();
    const QMetaProperty property = type->property(type->indexOfProperty(ctrl.GetPropertyName(index).c_str()));
    if (!property.hasNotifySignal()) continue;
    auto timer = std::make_unique<QTimer>();
    timer->setSingleShot(true);
    QObject::connect(root, property.notifySignal(), timer.get(),
                     timer->metaObject()->method(timer->metaObject()->indexOfMethod("start()")));
    QObject::connect(timer.get(), &QTimer::timeout, [this, &ctrl, index, property] {
      m_view.AddInput([this, &ctrl, index, property] { return TakeChange(ctrl, index, property); });
    });
    document.changes.push_back(std::move(timer));
  }
}

// A value that the control has handed over itself is no news, also when the control has a newer one by now.
bool DocumentsC::TakeChange(GUI::DeclarativeCtrlC& ctrl, int index, const QMetaProperty& property) {
  const auto document = m_documents.find(&ctrl);
  if (document == m_documents.end() || !IsShown(&ctrl)) return false;
  const QObject* root = document->second->widget.rootObject();
  const ValueT value = FromVariant(property.read(root), ctrl.GetProperty(index));
  ValueT& known = document->second->values[index];
  if (IsSame(known, value)) return false;
  known = value;
  return ctrl.ChangeByDocument(index, value);
}

int DocumentsC::GetOwnHeight(const StringC& url) {
  static std::map<StringC, int> heights;
  const auto [known, isNew] = heights.try_emplace(url, 0);
  if (isNew) {
    QQmlEngine engine;
    QQmlComponent component(&engine, QUrl::fromLocalFile(ToQt(url)));
    const std::unique_ptr<QObject> root(component.create());
    if (root) known->second = int(std::ceil(root->property("implicitHeight").toDouble()));
  }
  return known->second;
}

void DocumentsC::Show(const std::vector<LayoutC::DocumentT>& shown, const QRect& content, const QRegion& covered,
                      double scale) {
  std::erase_if(m_documents, [&](const auto& known) {
    return std::none_of(shown.begin(), shown.end(), [&](const auto& s) { return s.ctrl == known.first; });
  });
  for (const auto& [ctrl, rect] : shown) {
    auto& document = m_documents[ctrl];
    if (!document || document->url != ctrl->GetUrl()) {
      document = std::make_unique<DocumentT>(&m_view);
      Load(*document, *ctrl);
    }
    if (QObject* root = document->widget.rootObject()) {
      for (const int index : ctrl->GetProperties()) {
        const ValueT value = ctrl->GetProperty(index);
        const auto [known, isNew] = document->values.try_emplace(index, value);
        if (!isNew && IsSame(known->second, value)) continue;  // what the document has changed meanwhile stays
        known->second = value;
        if (const QVariant variant = ToVariant(value); variant.isValid())
          root->setProperty(ctrl->GetPropertyName(index).c_str(), variant);
      }
    }
    const QRect place = rect & content;
    const auto toWidget = [&](const QRect& r) {
      return QRect((QPointF(r.topLeft()) * scale).toPoint(), r.size() * scale);
    };
    QRegion visible(toWidget(place));
    for (const QRect& part : covered) visible -= toWidget(part);
    const QRect geometry = toWidget(place);
    document->widget.setGeometry(geometry);
    document->widget.setVisible(!visible.isEmpty());
    if (visible == QRegion(geometry)) {
      document->widget.clearMask();
    } else {
      document->widget.setMask(visible.translated(-geometry.topLeft()));
    }
  }
}

bool DocumentsC::Click(const GUI::DeclarativeCtrlC* ctrl, QPoint at) {
  const auto document = m_documents.find(ctrl);
  if (document == m_documents.end()) return false;
  QQuickWidget& widget = document->second->widget;
  const QPointF place = widget.mapFromParent(at);
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QMouseEvent event(type, place, place, widget.mapToGlobal(place), Qt::LeftButton,
                      type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(widget.quickWindow(), &event);
  }
  return true;
}

void DocumentsC::Paint(QPainter& painter) {
  for (const auto& [ctrl, document] : m_documents) {
    if (!document->widget.isVisibleTo(&m_view)) continue;
    const QRect place = document->widget.geometry();
    const QRegion mask = document->widget.mask();
    painter.setClipRegion(mask.isEmpty() ? QRegion(place) : mask.translated(place.topLeft()));
    painter.drawImage(place, document->widget.grabFramebuffer());
  }
}
}
