import QtQuick 2.15

// The colours of deviations from low to high, with a mark where one deviation is.
Item {
    id: scale
    property string stops
    property double value: 0.1
    property string valueColor

    readonly property var stopList: stops ? JSON.parse(stops) : []
    readonly property color ink: "#0c1014"
    implicitHeight: 34

    Canvas {
        id: bar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 8 }
        height: 12
        onPaint: {
            var c = getContext("2d")
            c.reset()
            if (scale.stopList.length < 2) return
            var blend = c.createLinearGradient(width, 0, 0, 0)
            for (var i = 0; i < scale.stopList.length; ++i) blend.addColorStop(scale.stopList[i][0], scale.stopList[i][1])
            c.fillStyle = blend
            c.fillRect(0, 0, width, height)
        }
        onWidthChanged: requestPaint()
        Connections {
            target: scale
            function onStopsChanged() { bar.requestPaint() }
        }
    }
    Rectangle {
        visible: !isNaN(scale.value)
        width: 14
        height: 14
        radius: 7
        x: bar.x + bar.width * (1 - scale.value) - 7
        anchors { bottom: bar.top; bottomMargin: -3 }
        color: scale.valueColor ? scale.valueColor : "transparent"
        border { color: scale.ink; width: 1 }
    }
}
