insert into program (modul_no, program_no, program_ad) values (16, 1, 30951), (16, 990, 30954), (16, 991, 30952), (16, 992, 30953), (16, 993, 30955), (16, 994, 30956) on conflict do nothing;
