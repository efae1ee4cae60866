<?xml version="1.0" encoding="UTF-8"?>
<!-- The steel columns of a job and every check of them, as a page for the client. What is out of tolerance is red. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:variable name="fileExt" select="'html'"/>
  <xsl:variable name="fileDesc" select="'Steel columns and their checks, as a page for the browser'"/>
  <xsl:output method="html" encoding="UTF-8" indent="yes"/>
  <xsl:key name="record" match="*[local-name()='AppRecord']" use="@name"/>
  <!-- Records of a point that was deleted have no pntRef. -->
  <xsl:key name="check" match="*[local-name()='AppRecord'][@name='PersistencePointResult'][@pntRef]" use="../@name"/>
  <xsl:key name="point" match="*[local-name()='CgPoint']" use="@name"/>
  <xsl:key name="place" match="*[local-name()='Point']//*[local-name()='Grid']" use="ancestor::*[local-name()='Point']/@uniqueID"/>
  <xsl:variable name="rounding" select="0.0000005"/>

  <xsl:template match="/">
    <html lang="en">
      <head>
        <title>Steel columns</title>
        <style>
          body { font: 15px sans-serif; margin: 2em auto; max-width: 62em; padding: 0 1em; color: #0c1014 }
          table { border-collapse: collapse; margin: 0.5em 0 2em }
          th, td { padding: 0.3em 0.8em; border-bottom: 1px solid #c8ccd2; text-align: right }
          th:first-child, td:first-child { text-align: left }
          th { background: #e8ebf0 }
          .out { color: #b81e14; font-weight: bold }
        </style>
      </head>
      <body>
        <h1>Steel columns</h1>
        <p>Metres. Differences are design minus measured, unless a table says otherwise.</p>
        <!-- A column of a table: field|title|field with the tolerance. @: the point that the record hangs on, #: one of
             its coordinates, =: the distance of two columns. -->
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Measured columns: centre, and its spread'"/>
          <xsl:with-param name="records" select="key('record', 'PointResult')[@pntRef][*[@name='Corner1' or @name='Flange1']]"/>
          <xsl:with-param name="columns" select="'@|Column|;#e|Easting|;#n|Northing|;#hghthO|Height|;StdDevX|Spread E|;StdDevY|Spread N|;StdDevZ|Spread H|;'"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Position at base'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkColPositionAtBase')"/>
          <xsl:with-param name="columns" select="'ColumnId|Column|;DesignName|Design|;DeltaE|Easting|Tolerance;DeltaN|Northing|Tolerance;Tolerance|Tolerance|;'"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Level at base: measured with plate, minus design'"/>
          <xsl:with-param name="records" select="key('check', 'GirderChkColLevelAtBase')"/>
          <xsl:with-param name="columns" select="'ColumnName|Column|;@|Point|;MeasHeight|Measured|;PlateThickness|Plate|;DesignHeight|Design|;DeltaHeight|Difference|Tolerance;Tolerance|Tolerance|;'"/>
        </xsl:call-template>
        <xsl:variable name="distances" select="'ColumnId1|From|;ColumnId2|To|;=|From A to B|;DeltaSpacingE|Easting|ToleranceE;DeltaSpacingN|Northing|ToleranceN;ToleranceE|Tolerance E|;ToleranceN|Tolerance N|;'"/>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Column spacing'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkColSpacing')"/>
          <xsl:with-param name="columns" select="$distances"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Building length'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkOverallLength')"/>
          <xsl:with-param name="columns" select="$distances"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Alignment with two columns'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkColAlignGenerally')"/>
          <xsl:with-param name="columns" select="'ColumnName|Column|;ColumnNameA|Line from|;ColumnNameB|Line to|;Offset|Offset|Tolerance;Tolerance|Tolerance|;'"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Alignment along the perimeter'"/>
          <xsl:with-param name="records" select="key('check', 'GirderChkColAlignPerimeter')"/>
          <xsl:with-param name="columns" select="'@|Point|;AlignName|Line|;PtA|Line from|;PtB|Line to|;DistAlong|Along|;Offset|Offset|Tolerance;Tolerance|Tolerance|;'"/>
        </xsl:call-template>
        <xsl:variable name="inclinations" select="'Base|Base|;Top|Top|;ColumnHeight|Height|;DeltaE|Easting|Tolerance;DeltaN|Northing|Tolerance;Tolerance|Tolerance|;'"/>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Inclination: top minus base'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkColInclGenE')"/>
          <xsl:with-param name="columns" select="$inclinations"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Inclination in portal frames: top minus base'"/>
          <xsl:with-param name="records" select="key('record', 'GirderChkColInclPortalFrame')"/>
          <xsl:with-param name="columns" select="$inclinations"/>
        </xsl:call-template>
        <xsl:call-template name="table">
          <xsl:with-param name="title" select="'Distance to a plane'"/>
          <xsl:with-param name="records" select="key('check', 'GirderChkDistToPlane')"/>
          <xsl:with-param name="columns" select="'@|Point|;AreaName|Plane|;PtA|A|;PtB|B|;PtC|C|;Distance|Distance|;DistanceA|From A-B|;DistanceB|From B-C|;DistanceC|From C-A|;'"/>
        </xsl:call-template>
      </body>
    </html>
  </xsl:template>

  <xsl:template name="table">
    <xsl:param name="title"/>
    <xsl:param name="records"/>
    <xsl:param name="columns"/>
    <xsl:if test="$records">
      <h2><xsl:value-of select="$title"/></h2>
      <table>
        <tr><xsl:call-template name="titles"><xsl:with-param name="columns" select="$columns"/></xsl:call-template></tr>
        <xsl:for-each select="$records">
          <tr><xsl:call-template name="cells"><xsl:with-param name="columns" select="$columns"/></xsl:call-template></tr>
        </xsl:for-each>
      </table>
    </xsl:if>
  </xsl:template>

  <xsl:template name="titles">
    <xsl:param name="columns"/>
    <xsl:if test="$columns">
      <th><xsl:value-of select="substring-before(substring-after($columns, '|'), '|')"/></th>
      <xsl:call-template name="titles"><xsl:with-param name="columns" select="substring-after($columns, ';')"/></xsl:call-template>
    </xsl:if>
  </xsl:template>

  <xsl:template name="cells">
    <xsl:param name="columns"/>
    <xsl:if test="$columns">
      <xsl:variable name="name" select="substring-before($columns, '|')"/>
      <xsl:variable name="limit" select="substring-after(substring-after(substring-before($columns, ';'), '|'), '|')"/>
      <xsl:choose>
        <xsl:when test="$name = '@'"><td><xsl:value-of select="key('point', @pntRef)/@oID"/></td></xsl:when>
        <xsl:when test="starts-with($name, '#')">
          <xsl:call-template name="number">
            <xsl:with-param name="value" select="key('place', @pntRef)[last()]/@*[name() = substring($name, 2)]"/>
          </xsl:call-template>
        </xsl:when>
        <xsl:when test="$name = '='"><xsl:call-template name="length"/></xsl:when>
        <xsl:when test="*[@name=$name]/@type = '8'">
          <xsl:call-template name="number">
            <xsl:with-param name="value" select="*[@name=$name]/@value"/>
            <xsl:with-param name="limit" select="*[@name=$limit]/@value"/>
          </xsl:call-template>
        </xsl:when>
        <xsl:otherwise><td><xsl:value-of select="*[@name=$name]/@value"/></td></xsl:otherwise>
      </xsl:choose>
      <xsl:call-template name="cells"><xsl:with-param name="columns" select="substring-after($columns, ';')"/></xsl:call-template>
    </xsl:if>
  </xsl:template>

  <xsl:template name="number">
    <xsl:param name="value"/>
    <xsl:param name="limit"/>
    <td>
      <xsl:if test="$limit and ($value &gt; $limit + $rounding or -$value &gt; $limit + $rounding)">
        <xsl:attribute name="class">out</xsl:attribute>
      </xsl:if>
      <xsl:value-of select="format-number($value, '0.000')"/>
    </td>
  </xsl:template>

  <!-- A building that lies diagonally to the grid shows its length only from column to column. -->
  <xsl:template name="length">
    <xsl:variable name="e" select="*[@name='MeasSpacingE']/@value"/>
    <xsl:variable name="n" select="*[@name='MeasSpacingN']/@value"/>
    <xsl:variable name="designE" select="$e + *[@name='DeltaSpacingE']/@value"/>
    <xsl:variable name="designN" select="$n + *[@name='DeltaSpacingN']/@value"/>
    <xsl:choose>
      <xsl:when test="*[@name='DeltaSpacingE']">
        <xsl:variable name="measured"><xsl:call-template name="root"><xsl:with-param name="of" select="$e * $e + $n * $n"/></xsl:call-template></xsl:variable>
        <xsl:variable name="design"><xsl:call-template name="root"><xsl:with-param name="of" select="$designE * $designE + $designN * $designN"/></xsl:call-template></xsl:variable>
        <xsl:variable name="limit">
          <xsl:choose>
            <xsl:when test="@name = 'GirderChkColSpacing' and $design &lt;= 5">0.01</xsl:when>
            <xsl:when test="@name = 'GirderChkColSpacing'"><xsl:value-of select="0.0002 * ($design + 45)"/></xsl:when>
            <xsl:when test="$design &lt;= 30">0.02</xsl:when>
            <xsl:when test="$design &lt; 250"><xsl:value-of select="0.00025 * ($design + 50)"/></xsl:when>
            <xsl:otherwise><xsl:value-of select="0.0001 * ($design + 500)"/></xsl:otherwise>
          </xsl:choose>
        </xsl:variable>
        <xsl:call-template name="number">
          <xsl:with-param name="value" select="$design - $measured"/>
          <xsl:with-param name="limit" select="number($limit)"/>
        </xsl:call-template>
      </xsl:when>
      <xsl:otherwise><td/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>

  <xsl:template name="root">
    <xsl:param name="of"/>
    <xsl:param name="guess" select="$of div 2 + 1"/>
    <xsl:param name="steps" select="40"/>
    <xsl:choose>
      <xsl:when test="$steps = 0"><xsl:value-of select="$guess"/></xsl:when>
      <xsl:otherwise>
        <xsl:call-template name="root">
          <xsl:with-param name="of" select="$of"/>
          <xsl:with-param name="guess" select="($guess + $of div $guess) div 2"/>
          <xsl:with-param name="steps" select="$steps - 1"/>
        </xsl:call-template>
      </xsl:otherwise>
    </xsl:choose>
  </xsl:template>
</xsl:stylesheet>
