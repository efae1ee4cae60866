<?xml version="1.0" encoding="UTF-8"?>
<!-- A page for the people who decide: how far each prism has moved, and which lengths have changed. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:w="urn:WatchPost-2.00"
                exclude-result-prefixes="w">
  <xsl:variable name="fileExt" select="'html'"/>
  <xsl:variable name="fileDesc" select="'Movements of the watched prisms, as a page for the browser'"/>
  <xsl:variable name="xmlVersion" select="'2.00'"/>
  <xsl:output method="html" encoding="UTF-8" indent="yes"/>
  <xsl:key name="application" match="w:Apps/w:App" use="@id"/>
  <xsl:key name="point" match="w:Pnts/w:Pt" use="@id"/>
  <xsl:key name="design" match="w:SetSegment" use="concat(../../@appId, ' ', @name)"/>

  <xsl:template match="/w:WatchPost">
    <html lang="en">
      <head>
        <title><xsl:value-of select="w:Job/@name"/></title>
        <style>
          body { font: 15px sans-serif; margin: 2em auto; max-width: 62em; padding: 0 1em; color: #0c1014 }
          table { border-collapse: collapse; margin: 0.5em 0 2em }
          th, td { padding: 0.3em 0.8em; border-bottom: 1px solid #c8ccd2; text-align: right }
          th:first-child, td:first-child { text-align: left }
          th { background: #e8ebf0 }
          .exceeded { color: #b81e14; font-weight: bold }
        </style>
      </head>
      <body>
        <h1><xsl:value-of select="w:Job/@name"/></h1>
        <xsl:apply-templates select="w:MonitoringResults"/>
      </body>
    </html>
  </xsl:template>

  <xsl:template match="w:MonitoringResults">
    <xsl:variable name="limits" select="key('application', @appId)/w:Settings/w:V"/>
    <h2><xsl:value-of select="@setName"/></h2>
    <p>
      <xsl:value-of select="concat(@setCount, substring(' cycles', 1, 6 + (@setCount != 1)))"/>, from
      <xsl:call-template name="time"><xsl:with-param name="t" select="@startTime"/></xsl:call-template> to
      <xsl:call-template name="time"><xsl:with-param name="t" select="@endTime"/></xsl:call-template>. Metres.
    </p>
    <h3>Mean movement</h3>
    <table>
      <tr><th>Prism</th><th>Cycles</th><th>East</th><th>North</th><th>Height</th><th>Along</th><th>Across</th></tr>
      <xsl:for-each select="w:MonPt">
        <xsl:variable name="count" select="count(w:DataSet/w:M)"/>
        <tr>
          <td><xsl:value-of select="@name"/></td>
          <td><xsl:value-of select="@setCount"/></td>
          <xsl:call-template name="movement">
            <xsl:with-param name="e" select="sum(w:DataSet/w:M/@incX) div $count"/>
            <xsl:with-param name="n" select="sum(w:DataSet/w:M/@incY) div $count"/>
            <xsl:with-param name="h" select="sum(w:DataSet/w:M/@incZ[. != '']) div count(w:DataSet/w:M/@incZ[. != ''])"/>
            <xsl:with-param name="along" select="w:DisplAlg/@along"/>
            <xsl:with-param name="across" select="w:DisplAlg/@offset"/>
            <xsl:with-param name="limits" select="$limits"/>
          </xsl:call-template>
        </tr>
      </xsl:for-each>
    </table>
    <h3>Last measurement</h3>
    <table>
      <tr><th>Prism</th><th>Time</th><th>East</th><th>North</th><th>Height</th><th>Along</th><th>Across</th></tr>
      <xsl:for-each select="w:MonPt/w:DataSet/w:M[last()]">
        <tr>
          <td><xsl:value-of select="../../@name"/></td>
          <td>
            <xsl:call-template name="time">
              <xsl:with-param name="t" select="(../../../@endTime[not(key('point', current()/@ptId))] | key('point', @ptId)/@timeStamp)"/>
            </xsl:call-template>
          </td>
          <xsl:call-template name="movement">
            <xsl:with-param name="e" select="@incX"/>
            <xsl:with-param name="n" select="@incY"/>
            <xsl:with-param name="h" select="@incZ"/>
            <xsl:with-param name="along" select="@along"/>
            <xsl:with-param name="across" select="@offset"/>
            <xsl:with-param name="limits" select="$limits"/>
          </xsl:call-template>
        </tr>
      </xsl:for-each>
    </table>
    <xsl:if test="w:Segment">
      <h3>Lengths between prisms</h3>
      <table>
        <tr><th>Prisms</th><th>Cycles</th><th>First</th><th>Mean</th><th>Shortest</th><th>Longest</th><th>Largest change</th></tr>
        <xsl:for-each select="w:Segment">
          <tr>
            <td><xsl:value-of select="@name"/></td>
            <td><xsl:value-of select="@setCount"/></td>
            <xsl:call-template name="metres"><xsl:with-param name="v" select="@refLength"/></xsl:call-template>
            <xsl:call-template name="metres"><xsl:with-param name="v" select="@lengthAvg"/></xsl:call-template>
            <xsl:call-template name="metres"><xsl:with-param name="v" select="@lengthMin"/></xsl:call-template>
            <xsl:call-template name="metres"><xsl:with-param name="v" select="@lengthMax"/></xsl:call-template>
            <xsl:call-template name="change">
              <xsl:with-param name="limit" select="$limits[@n = 'TolVectorLength']/@v + 0.000001"/>
            </xsl:call-template>
          </tr>
        </xsl:for-each>
      </table>
    </xsl:if>
  </xsl:template>

  <!-- Of a segment: the greatest change by size, each length against its own reference. -->
  <xsl:template name="change">
    <xsl:param name="limit"/>
    <xsl:variable name="design" select="key('design', concat(../@appId, ' ', @name))/@length"/>
    <xsl:if test="not(w:DataSet/w:S)"><td>-</td></xsl:if>
    <xsl:for-each select="w:DataSet/w:S">
      <xsl:sort select="(@length - (@refLength | $design[not(current()/@refLength)])) * (@length - (@refLength | $design[not(current()/@refLength)]))"
                data-type="number" order="descending"/>
      <xsl:if test="position() = 1">
        <xsl:variable name="change" select="@length - (@refLength | $design[not(current()/@refLength)])"/>
        <xsl:call-template name="metres">
          <xsl:with-param name="v" select="$change"/>
          <xsl:with-param name="exceeded" select="$change * $change &gt; $limit * $limit"/>
        </xsl:call-template>
      </xsl:if>
    </xsl:for-each>
  </xsl:template>

  <xsl:template name="time">
    <xsl:param name="t"/>
    <xsl:value-of select="concat(substring($t, 1, 10), ' ', substring($t, 12, 5))"/>
  </xsl:template>

  <xsl:template name="metres">
    <xsl:param name="v"/>
    <xsl:param name="exceeded" select="false()"/>
    <td>
      <xsl:if test="$exceeded and number($v) = number($v)"><xsl:attribute name="class">exceeded</xsl:attribute></xsl:if>
      <xsl:choose>
        <xsl:when test="string(number($v)) = 'NaN'">-</xsl:when>
        <xsl:otherwise><xsl:value-of select="format-number($v, '0.0000')"/></xsl:otherwise>
      </xsl:choose>
    </td>
  </xsl:template>

  <!-- Five cells: a movement by its axes, along and across. What exceeds its tolerance stands out. -->
  <xsl:template name="movement">
    <xsl:param name="e"/>
    <xsl:param name="n"/>
    <xsl:param name="h"/>
    <xsl:param name="along"/>
    <xsl:param name="across"/>
    <xsl:param name="limits"/>
    <xsl:variable name="slack" select="0.000001"/>
    <xsl:variable name="plan" select="$e * $e + $n * $n"/>
    <xsl:variable name="in3D" select="$limits[@n = 'TolPos3D']/@v + $slack"/>
    <xsl:variable name="in2D" select="$limits[@n = 'TolPos2D']/@v + $slack"/>
    <xsl:variable name="inHeight" select="$limits[@n = 'TolHeight']/@v + $slack"/>
    <xsl:variable name="inAlong" select="$limits[@n = 'TolDispLong']/@v + $slack"/>
    <xsl:variable name="inAcross" select="$limits[@n = 'TolDispTran']/@v + $slack"/>
    <!-- Without a height the movement in space is at least that in plan. -->
    <xsl:variable name="space" select="$plan &gt; $in3D * $in3D or $plan + $h * $h &gt; $in3D * $in3D"/>
    <xsl:variable name="flat" select="$plan &gt; $in2D * $in2D"/>
    <xsl:call-template name="metres">
      <xsl:with-param name="v" select="$e"/><xsl:with-param name="exceeded" select="$space or $flat"/>
    </xsl:call-template>
    <xsl:call-template name="metres">
      <xsl:with-param name="v" select="$n"/><xsl:with-param name="exceeded" select="$space or $flat"/>
    </xsl:call-template>
    <xsl:call-template name="metres">
      <xsl:with-param name="v" select="$h"/>
      <xsl:with-param name="exceeded" select="$space or $h * $h &gt; $inHeight * $inHeight"/>
    </xsl:call-template>
    <xsl:call-template name="metres">
      <xsl:with-param name="v" select="$along"/>
      <xsl:with-param name="exceeded" select="$along * $along &gt; $inAlong * $inAlong"/>
    </xsl:call-template>
    <xsl:call-template name="metres">
      <xsl:with-param name="v" select="$across"/>
      <xsl:with-param name="exceeded" select="$across * $across &gt; $inAcross * $inAcross"/>
    </xsl:call-template>
  </xsl:template>
</xsl:stylesheet>
