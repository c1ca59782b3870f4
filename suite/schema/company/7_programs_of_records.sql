-- What planning, premiums and maintenance read, and a few codes that documents name.
insert into program (modul_no, program_no, program_ad) values (30, 994, 30605), (30, 995, 30613), (30, 49, 30624), (30, 996, 30639), (30, 997, 30641),
    (30, 48, 30645), (1, 989, 30649), (43, 1, 30672), (43, 992, 30678), (43, 993, 30679), (12, 990, 30681), (5, 995, 30682), (4, 989, 30684) on conflict do nothing;
