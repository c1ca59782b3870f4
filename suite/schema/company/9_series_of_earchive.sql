-- E-invoices begin with the authority's series GIB. E-archive invoices need another, or neither screen of their parameters takes a change.
update tblearsivprm archive set birimkod = 'EAR' from tblefatprm invoice
where invoice.sube_kodu = archive.sube_kodu and invoice.birimkod = archive.birimkod
    and coalesce(archive.earsiventeg, 'H') <> 'E' and coalesce(archive.gibearsiv, 'H') <> 'E';
