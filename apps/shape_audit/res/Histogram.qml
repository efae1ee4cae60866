import QtQuick 2.15

// How many deviations lie in each colour of the scale: a bar for each class, the limits below, a finer line across.
Item {
    id: chart
    property string bins

    implicitHeight: 200
    readonly property var content: bins ? JSON.parse(bins) : null
    readonly property var limits: content ? content.intervals : []
    readonly property var counts: content ? content.frequencies : []
    readonly property var line: content ? content.line : []
    readonly property int lineMost: line.reduce(function (most, one) { return Math.max(most, one[1]) }, 1)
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
            readonly property real start: chart.place(chart.limits[index] || 0)
            readonly property real end: chart.place(chart.limits[index + 1] || 0)
            Rectangle {
                x: parent.start
                width: Math.max(1, parent.end - parent.start - 1)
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
            text: Number((1000 * (chart.limits[index] || 0)).toFixed(1))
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
    Repeater {
        model: Math.max(0, chart.line.length - 1)
        Rectangle {
            readonly property var from: chart.line[index] || [0, 0]
            readonly property var to: chart.line[index + 1] || from
            readonly property real dx: chart.plotWidth * (to[0] - from[0])
            readonly property real dy: chart.plotHeight * (from[1] - to[1]) / chart.lineMost
            x: chart.margin + chart.plotWidth * from[0]
            y: chart.margin + chart.plotHeight * (1 - from[1] / chart.lineMost)
            width: Math.sqrt(dx * dx + dy * dy)
            height: 2
            transformOrigin: Item.TopLeft
            rotation: Math.atan2(dy, dx) * 180 / Math.PI
            antialiasing: true
            color: "#0054a0"
        }
    }
}
