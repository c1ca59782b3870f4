insert into program (modul_no, program_no, program_ad) values (5, 83, 34866), (37, 990, 34868), (37, 991, 34881), (37, 42, 34888) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (1, 994, 30026), (1, 995, 30027), (11, 1, 30028), (18, 990, 30029), (4, 995, 30030), (43, 990, 30033),
    (43, 991, 30034), (1, 997, 30038), (1, 998, 30059), (4, 996, 30064), (4, 997, 30068), (4, 998, 30072), (4, 999, 30073), (48, 990, 30074),
    (1, 999, 30075), (9, 990, 30076) on conflict do nothing;
