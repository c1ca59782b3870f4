-- The programs of e-archive invoices and of registered users, and the rights that their commands ask for.
insert into program (modul_no, program_no, program_ad) values (1, 85, 30403), (1, 138, 30404), (1, 101, 30405), (1, 118, 30406),
    (1, 151, 30407), (1, 157, 30408), (1, 175, 30409), (1, 104, 30410), (1, 105, 30411), (1, 111, 30412), (1, 139, 30413), (1, 158, 30414)
on conflict do nothing;
