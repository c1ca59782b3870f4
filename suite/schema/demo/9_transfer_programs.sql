insert into program (modul_no, program_no, program_ad) values (37, 13, 34007), (37, 14, 34008), (37, 15, 34009) on conflict do nothing;
