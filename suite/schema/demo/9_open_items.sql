-- The closing of open items, and the online collection: from the menu, and the right to it on a document.
insert into program (modul_no, program_no, program_ad) values (5, 14, 34500), (1, 992, 34604), (5, 139, 34619) on conflict do nothing;
