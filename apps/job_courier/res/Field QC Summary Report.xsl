<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
                xmlns:t="http://schema.tessel.example/schema/TesXML-1.8" exclude-result-prefixes="t">
  <xsl:import href="JobCourier.xslt"/>
  <xsl:variable name="fileExt" select="'html'"/>
  <xsl:variable name="fileDesc" select="'What was measured in the field'"/>
  <xsl:variable name="xmlVersion" select="'1.8'"/>

  <xsl:template name="content">
    <xsl:call-template name="measured"/>
    <xsl:call-template name="areas"/>
  </xsl:template>
</xsl:stylesheet>
