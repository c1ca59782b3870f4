-- What the company works with beside the parameters of sales and purchases: its features, accounts that take the place of others, assortments.
insert into program (modul_no, program_no, program_ad) values (22, 994, 42120), (12, 992, 42200), (12, 993, 42208), (12, 994, 42209), (4, 988, 42220) on conflict do nothing;
