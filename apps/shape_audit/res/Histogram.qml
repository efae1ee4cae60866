import QtQuick 2.15

// How many deviations lie in each colour of the scale: a bar for each class, the limits below, a finer line across.
Item {
    id: chart
    property string bins

    implicitHeight: 200
    readonly property var content: bins ? JSON.parse(bins) : null
    readonly property var limits: content ? content.intervals : []
    readonly property var counts: content ? content.frequencies : []
    readonly property int most: Math.max(1, Math.max.apply(null, counts.concat([0])))
    readonly property color ink: "#0c1014"
    readonly property int margin: 24
    readonly property real plotWidth: width - 2 * margin
    readonly property real plotHeight: height - 2 * margin

    function place(value) {
        var low = limits[0], high = limits[limits.length - 1]
        return margin + plotWidth * (value - low) / (high - low)
    }

    Rectangle { anchors.fill: parent; color: "white" }

    Repeater {
        model: chart.counts.length
        Item {
            readonly property real left: chart.place(chart.limits[index] || 0)
            readonly property real right: chart.place(chart.limits[index + 1] || 0)
            Rectangle {
                x: parent.left
                width: Math.max(1, parent.right - parent.left - 1)
                height: chart.plotHeight * (chart.counts[index] || 0) / chart.most
                y: chart.margin + chart.plotHeight - height
                color: chart.content && chart.content.colors[index] || "white"
                border.color: chart.ink
            }
        }
    }
    Repeater {
        model: chart.limits.length
        Text {
            x: chart.place(chart.limits[index] || 0) - width / 2
            y: chart.height - chart.margin + 4
            text: (1000 * (chart.limits[index] || 0)).toFixed(0)
            font.pixelSize: 12
            color: chart.ink
        }
    }
    Text {
        x: 4
        y: 4
        text: chart.content ? chart.content.units : ""
        font.pixelSize: 12
        color: chart.ink
    }
    Canvas {
        id: curve
        anchors.fill: parent
        onPaint: {
            var c = getContext("2d")
            c.reset()
            var line = chart.content && chart.content.line ? chart.content.line : []
            if (line.length < 2) return
            var most = 1
            for (var i = 0; i < line.length; ++i) most = Math.max(most, line[i][1])
            c.strokeStyle = "#0054a0"
            c.lineWidth = 2
            c.beginPath()
            for (i = 0; i < line.length; ++i)
                c.lineTo(chart.margin + chart.plotWidth * line[i][0],
                         chart.margin + chart.plotHeight * (1 - line[i][1] / most))
            c.stroke()
        }
        Connections {
            target: chart
            function onBinsChanged() { curve.requestPaint() }
        }
    }
}
