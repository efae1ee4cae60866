<?xml version="1.0" encoding="UTF-8"?>
<!-- What the reports of all tasks have in common. A report imports it and says in its template "content" what it shows. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
                xmlns:l="http://www.landxml.org/schema/LandXML-1.2" xmlns:t="http://schema.tessel.example/schema/TesXML-1.8"
                exclude-result-prefixes="l t">
  <xsl:output method="html" encoding="UTF-8" indent="yes"/>
  <xsl:key name="point" match="l:CgPoints/l:CgPoint" use="@name"/>
  <xsl:key name="staked" match="t:AppRecord[@name = 'StakeOutPointResult']" use="t:Field[@name = '_DesignPoint']/@value"/>
  <xsl:key name="corner" match="t:AppRecord[@appId = '15051']/t:Field[starts-with(@name, 'Corner')]" use="@value"/>
  <xsl:key name="task" match="t:AppRecord[@appId = '15051']/t:Field" use="@name"/>

  <xsl:template match="/">
    <html lang="en">
      <head>
        <title><xsl:value-of select="$fileDesc"/></title>
        <style>
          body { font: 15px sans-serif; margin: 2em auto; max-width: 62em; padding: 0 1em; color: #0c1014 }
          table { border-collapse: collapse; margin: 0.5em 0 2em }
          th, td { padding: 0.3em 0.8em; border-bottom: 1px solid #c8ccd2; text-align: right }
          th:first-child, td:first-child { text-align: left }
          th { background: #e8ebf0 }
        </style>
      </head>
      <body>
        <h1><xsl:value-of select="$fileDesc"/></h1>
        <p>Metres.</p>
        <table>
          <xsl:call-template name="row"><xsl:with-param name="name">Plot</xsl:with-param><xsl:with-param name="field">Plot</xsl:with-param></xsl:call-template>
          <xsl:call-template name="row"><xsl:with-param name="name">Sector</xsl:with-param><xsl:with-param name="field">Sector</xsl:with-param></xsl:call-template>
          <xsl:call-template name="row"><xsl:with-param name="name">Zone</xsl:with-param><xsl:with-param name="field">Zone</xsl:with-param></xsl:call-template>
          <xsl:call-template name="row"><xsl:with-param name="name">Type of task</xsl:with-param><xsl:with-param name="field">TypeEN</xsl:with-param></xsl:call-template>
        </table>
        <xsl:call-template name="content"/>
        <xsl:for-each select="key('task', 'Remark0') | key('task', 'Remark1') | key('task', 'Remark2')">
          <xsl:if test="@value != ''"><p><xsl:value-of select="@value"/></p></xsl:if>
        </xsl:for-each>
      </body>
    </html>
  </xsl:template>

  <xsl:template name="row">
    <xsl:param name="name"/>
    <xsl:param name="field"/>
    <tr><td><xsl:value-of select="$name"/></td><td><xsl:value-of select="key('task', $field)/@value"/></td></tr>
  </xsl:template>

  <!-- Each corner as designed and as staked out last, with the difference. What is older than the task in its present
       form does not count, nor does a peg at a place where the corner does not lie any more. -->
  <xsl:template name="corners">
    <xsl:variable name="since" select="number(concat('0', translate(key('task', 'Reopened')/@value, '-T:', '')))"/>
    <table>
      <tr><th>Corner</th><th>Easting</th><th>Northing</th><th>Height</th><th>Staked easting</th><th>Staked northing</th><th>Staked height</th><th>Off by</th></tr>
      <xsl:for-each select="/l:LandXML/l:CgPoints/l:CgPoint[@role = 'control point'][@desc = 'Job-Courier code' or key('corner', @oID) or key('staked', @name)]">
        <xsl:variable name="north" select="number(substring-before(normalize-space(.), ' '))"/>
        <xsl:variable name="east" select="number(substring-before(concat(substring-after(normalize-space(.), ' '), ' '), ' '))"/>
        <xsl:variable name="result" select="key('staked', @name)[number(translate(key('point', @pntRef)/@timeStamp, '-T:', '')) &gt;= floor($since)]
            [not(t:Field[@name = '_DesignPtEast']/@value - $east &gt; 0.001 or $east - t:Field[@name = '_DesignPtEast']/@value &gt; 0.001)]
            [not(t:Field[@name = '_DesignPtNorh']/@value - $north &gt; 0.001 or $north - t:Field[@name = '_DesignPtNorh']/@value &gt; 0.001)][last()]"/>
        <tr>
          <td><xsl:value-of select="@oID"/></td>
          <xsl:call-template name="place"/>
          <xsl:choose>
            <xsl:when test="$result">
              <xsl:for-each select="key('point', $result/@pntRef)"><xsl:call-template name="place"/></xsl:for-each>
              <td><xsl:call-template name="number"><xsl:with-param name="value" select="$result/t:Field[@name = '_Delta2D']/@value"/></xsl:call-template></td>
            </xsl:when>
            <xsl:otherwise><td colspan="4">not staked out</td></xsl:otherwise>
          </xsl:choose>
        </tr>
      </xsl:for-each>
    </table>
  </xsl:template>

  <!-- Everything that was measured in the job of the task. -->
  <xsl:template name="measured">
    <table>
      <tr><th>Point</th><th>Code</th><th>Easting</th><th>Northing</th><th>Height</th><th>Time</th></tr>
      <xsl:for-each select="/l:LandXML/l:CgPoints/l:CgPoint[@role = 'measured']">
        <tr>
          <td><xsl:value-of select="@oID"/></td>
          <td><xsl:value-of select="@code"/></td>
          <xsl:call-template name="place"/>
          <td><xsl:value-of select="translate(@timeStamp, 'T', ' ')"/></td>
        </tr>
      </xsl:for-each>
    </table>
  </xsl:template>

  <xsl:template name="areas">
    <xsl:if test="/l:LandXML/l:Parcels/l:Parcel">
      <table>
        <tr><th>Area</th><th>m²</th></tr>
        <xsl:for-each select="/l:LandXML/l:Parcels/l:Parcel">
          <tr>
            <td><xsl:value-of select="@name"/></td>
            <td><xsl:value-of select="format-number(@area, '0.00')"/></td>
          </tr>
        </xsl:for-each>
      </table>
    </xsl:if>
  </xsl:template>

  <!-- "northing easting height", of which the height may be missing. A height alone has two zeros before it. -->
  <xsl:template name="place">
    <xsl:variable name="text" select="normalize-space(.)"/>
    <xsl:variable name="rest" select="concat(substring-after($text, ' '), ' ')"/>
    <xsl:variable name="isInPlan" select="translate(substring-before($text, ' '), '0.', '') or translate(substring-before($rest, ' '), '0.', '')"/>
    <td><xsl:if test="$isInPlan"><xsl:call-template name="number"><xsl:with-param name="value" select="substring-before($rest, ' ')"/></xsl:call-template></xsl:if></td>
    <td><xsl:if test="$isInPlan"><xsl:call-template name="number"><xsl:with-param name="value" select="substring-before(concat($text, ' '), ' ')"/></xsl:call-template></xsl:if></td>
    <td><xsl:call-template name="number"><xsl:with-param name="value" select="substring-after($rest, ' ')"/></xsl:call-template></td>
  </xsl:template>

  <xsl:template name="number">
    <xsl:param name="value"/>
    <xsl:if test="number($value) = number($value)"><xsl:value-of select="format-number($value, '0.000')"/></xsl:if>
  </xsl:template>
</xsl:stylesheet>
