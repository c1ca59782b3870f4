-- Terms with customers, who hears of which deed, the features of stocks, and what production works with.
insert into program (modul_no, program_no, program_ad) values (4, 339, 30543), (4, 991, 30544), (4, 992, 30545), (5, 990, 30590), (22, 990, 30704),
    (16, 48, 30540), (30, 12, 30541), (30, 13, 30542) on conflict do nothing;
