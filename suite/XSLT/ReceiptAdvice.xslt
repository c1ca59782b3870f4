<?xml version="1.0" encoding="UTF-8"?>
<!-- The answer to an e-waybill. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:include href="common.xsl"/>
  <xsl:variable name="title">e-İRSALİYE YANITI</xsl:variable>
  <xsl:template name="content">
    <xsl:call-template name="head">
      <xsl:with-param name="from" select="cac:DeliveryCustomerParty/cac:Party"/>
      <xsl:with-param name="to" select="cac:DespatchSupplierParty/cac:Party"/>
    </xsl:call-template>
    <table class="lines">
      <thead><tr>
        <th>No</th><th>Mal</th><th class="number">Teslim Alınan</th><th class="number">Reddedilen</th>
        <th class="number">Eksik</th><th class="number">Fazla</th><th>Açıklama</th>
      </tr></thead>
      <xsl:for-each select="cac:ReceiptLine">
        <tr>
          <xsl:call-template name="item"/>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:ReceivedQuantity"/></xsl:call-template>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:RejectedQuantity"/></xsl:call-template>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:ShortQuantity"/></xsl:call-template>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:OversupplyQuantity"/></xsl:call-template>
          <td><xsl:for-each select="cbc:RejectReason | cbc:TimingComplaint"><div><xsl:value-of select="."/></div></xsl:for-each></td>
        </tr>
      </xsl:for-each>
    </table>
    <table class="facts">
      <xsl:call-template name="fact"><xsl:with-param name="label">Teslim Tarihi</xsl:with-param><xsl:with-param name="of" select="/cbc:ActualDeliveryDate"/></xsl:call-template>
    </table>
    <xsl:call-template name="notes"/>
  </xsl:template>
</xsl:stylesheet>
