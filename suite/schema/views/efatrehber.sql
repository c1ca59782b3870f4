-- E-invoices and e-waybills that stand for a document of ours, for pickers.
create view efatrehber as
    select e.sube_kodu, e.ftirsip, e.fatirs_no, e.cari_kodu, c.cari_isim, e.tarih, e.gib_fatirs_no, f.aciklama,
        z.tip zarf_tip, z.ftirsip zarf_ftirsip, z.durum
    from tblefatura e
    join tblefatzarf z on z.zarfid = e.zarfid and z.tip = (case when e.ftirsip in ('2', '4') then 2 else 1 end)
    left join tblcasabit c on c.cari_kod = e.cari_kodu
    left join tblfatuirs f on (f.sube_kodu, f.ftirsip, f.fatirs_no, f.cari_kodu) = (e.sube_kodu, e.ftirsip, e.fatirs_no, e.cari_kodu)
    where e.fatirs_no is not null;
