-- What the transport holds for us, beside our own record of it where we have one.
create view entegefatekr as
    select t.*, e.gib_fatirs_no efat_gibfatirsno, e.fatirs_no efat_fatirsno, e.tarih efat_tarih, e.cari_kodu efat_carikodu,
        e.sendervno efat_sendervno, e.sube_kodu efat_subekodu, e.xmlveri efat_xmlveri, e.inckeyno efat_inckeyno
    from tblentegefat t left join tblefatura e on e.uuid = t.enteg_uuid and e.ftirsip = '2';
