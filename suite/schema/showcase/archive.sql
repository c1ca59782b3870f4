-- Deleted invoices and waybills are kept for a year, and anybody may restore them.
insert into silinenkayitlarparam values (1, 'E', 'H') on conflict do nothing;
insert into silinenkayitlar_belgetipi select 1, kind, 'E', 365, 'E' from generate_series(1, 4) kind on conflict do nothing;
