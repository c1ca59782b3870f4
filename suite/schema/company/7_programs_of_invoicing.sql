-- Waybills that are invoiced in bulk, documents in detail, what follows an invoice into the ledger, the archive of deleted documents, cargo firms.
insert into program (modul_no, program_no, program_ad) values (1, 5, 36200), (1, 6, 36201), (1, 117, 36202), (1, 991, 36203), (1, 988, 36204),
    (1, 996, 36205) on conflict do nothing;
