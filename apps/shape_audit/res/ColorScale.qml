import QtQuick 2.15

// The colours of deviations from high to low, the value of each stop, and beside them how many points lie in each part.
Item {
    id: scale
    property string stops
    property string stopsTexts
    property string histogram

    readonly property var stopList: stops ? JSON.parse(stops) : []
    readonly property var texts: stopsTexts.split("|")
    readonly property var classes: histogram ? JSON.parse(histogram) : []
    readonly property int most: classes.reduce(function (most, one) { return Math.max(most, one[1]) }, 1)
    readonly property color ink: "#0c1014"
    readonly property int margin: 16

    Rectangle { anchors.fill: parent; color: "white" }

    Canvas {
        id: bar
        x: 110
        y: scale.margin
        width: 56
        height: scale.height - 2 * scale.margin
        onPaint: {
            var c = getContext("2d")
            c.reset()
            if (scale.stopList.length < 2) return
            var blend = c.createLinearGradient(0, 0, 0, height)
            for (var i = 0; i < scale.stopList.length; ++i) blend.addColorStop(scale.stopList[i][0], scale.stopList[i][1])
            c.fillStyle = blend
            c.fillRect(0, 0, width, height)
            c.strokeStyle = scale.ink
            c.strokeRect(0.5, 0.5, width - 1, height - 1)
        }
        Connections {
            target: scale
            function onStopsChanged() { bar.requestPaint() }
        }
    }

    Repeater {
        model: scale.stopList.length
        Text {
            // While a scale is replaced there may be fewer stops than texts
            readonly property real place: (scale.stopList[index] || [0])[0]
            // Stops of a hard edge share one text
            visible: index === 0 || place - (scale.stopList[index - 1] || [0])[0] > 0.001
            x: 4
            width: 98
            horizontalAlignment: Text.AlignRight
            y: bar.y + bar.height * place - height / 2
            text: scale.texts[index] || ""
            font.pixelSize: 15
            color: scale.ink
        }
    }

    Repeater {
        model: scale.classes.length
        Item {
            readonly property var bin: scale.classes[index] || [0, 0]
            readonly property int count: bin[1]
            x: bar.x + bar.width + 10
            y: bar.y + bar.height * bin[0] - 11
            height: 22
            Rectangle {
                width: Math.max(2, (scale.width - parent.x - 80) * parent.count / scale.most)
                height: parent.height
                color: "#0054a0"
                Text {
                    anchors { left: parent.right; leftMargin: 6; verticalCenter: parent.verticalCenter }
                    text: parent.parent.count
                    font.pixelSize: 15
                    color: scale.ink
                }
            }
        }
    }
}
