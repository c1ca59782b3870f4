<?xml version="1.0" encoding="UTF-8"?>
<!-- An e-waybill. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:include href="common.xsl"/>
  <xsl:variable name="title">e-İRSALİYE</xsl:variable>
  <xsl:template name="content">
    <xsl:call-template name="head">
      <xsl:with-param name="from" select="cac:DespatchSupplierParty/cac:Party"/>
      <xsl:with-param name="to" select="cac:DeliveryCustomerParty/cac:Party"/>
    </xsl:call-template>
    <xsl:variable name="priced" select="cac:DespatchLine/cac:Shipment/cac:GoodsItem/cac:InvoiceLine"/>
    <table class="lines">
      <thead><tr>
        <th>No</th><th>Mal</th><th class="number">Miktar</th><th class="number">Sonra Gönderilecek</th>
        <xsl:if test="$priced"><th class="number">Birim Fiyat</th><th class="number">Tutar</th></xsl:if>
      </tr></thead>
      <xsl:for-each select="cac:DespatchLine">
        <tr>
          <xsl:call-template name="item"/>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:DeliveredQuantity"/></xsl:call-template>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:OutstandingQuantity"/></xsl:call-template>
          <xsl:if test="$priced">
            <xsl:call-template name="cell"><xsl:with-param name="of" select="cac:Shipment/cac:GoodsItem/cac:InvoiceLine/cac:Price/cbc:PriceAmount"/></xsl:call-template>
            <xsl:call-template name="cell"><xsl:with-param name="of" select="cac:Shipment/cac:GoodsItem/cac:InvoiceLine/cbc:LineExtensionAmount"/></xsl:call-template>
          </xsl:if>
        </tr>
      </xsl:for-each>
    </table>
    <table class="sums">
      <xsl:call-template name="sum"><xsl:with-param name="label">Toplam Tutar</xsl:with-param><xsl:with-param name="of" select="cac:Shipment/cac:GoodsItem/cbc:ValueAmount"/></xsl:call-template>
    </table>
    <h2>SEVKİYAT</h2>
    <table class="facts">
      <xsl:call-template name="fact"><xsl:with-param name="label">Sevk Tarihi</xsl:with-param><xsl:with-param name="of" select="cac:Shipment/cac:Delivery/cac:Despatch/cbc:ActualDespatchDate"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Sevk Saati</xsl:with-param><xsl:with-param name="of" select="cac:Shipment/cac:Delivery/cac:Despatch/cbc:ActualDespatchTime"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Teslimat Adresi</xsl:with-param><xsl:with-param name="of" select="cac:Shipment/cac:Delivery/cac:DeliveryAddress"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Taşıyıcı</xsl:with-param><xsl:with-param name="of" select="cac:Shipment/cac:Delivery/cac:CarrierParty"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Araç Plakası</xsl:with-param><xsl:with-param name="of" select="cac:Shipment//cbc:LicensePlateID"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Dorse Plakası</xsl:with-param><xsl:with-param name="of" select="cac:Shipment//cac:TransportEquipment/cbc:ID"/></xsl:call-template>
      <xsl:call-template name="fact"><xsl:with-param name="label">Şoför</xsl:with-param><xsl:with-param name="of" select="cac:Shipment//cac:DriverPerson"/></xsl:call-template>
    </table>
    <xsl:call-template name="notes"/>
  </xsl:template>
</xsl:stylesheet>
