insert into program (modul_no, program_no, program_ad) values (5, 59, 30820), (5, 86, 30808), (5, 991, 30840), (5, 992, 30841), (5, 993, 30843), (5, 994, 30844) on conflict do nothing;
