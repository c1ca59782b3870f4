-- Contacts, days of distribution, products with a recycling contribution and their stocks, risky materials, cells of warehouses, factories, locks of customers,
-- deductions from producer receipts, references.
insert into program (modul_no, program_no, program_ad) values (5, 996, 30379), (5, 997, 30387), (4, 987, 30389), (4, 984, 30774), (4, 986, 30397),
    (4, 985, 30446), (16, 995, 30447), (5, 998, 30464), (1, 987, 30467), (12, 995, 30475) on conflict do nothing;
