<?xml version="1.0" encoding="UTF-8"?>
<!-- A producer receipt: the buyer writes it, and its taxes are withheld from the farmer. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:include href="common.xsl"/>
  <xsl:variable name="title">e-MÜSTAHSİL MAKBUZU</xsl:variable>
  <xsl:template name="content">
    <xsl:call-template name="head">
      <xsl:with-param name="from" select="cac:AccountingSupplierParty/cac:Party"/>
      <xsl:with-param name="to" select="cac:AccountingCustomerParty/cac:Party"/>
      <xsl:with-param name="fromLabel">MALI SATIN ALAN</xsl:with-param>
      <xsl:with-param name="toLabel">MÜSTAHSİL</xsl:with-param>
    </xsl:call-template>
    <xsl:call-template name="pricedLines"/>
    <xsl:call-template name="totals"/>
    <xsl:call-template name="notes"/>
  </xsl:template>
</xsl:stylesheet>
