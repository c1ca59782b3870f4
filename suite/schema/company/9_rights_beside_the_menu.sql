-- What programs of the menu offer only to whom it is given: each has a number, and a right, of its own.
insert into program (modul_no, program_no, program_ad) values (12, 4, 42020), (1, 110, 42021), (1, 119, 42022), (1, 120, 42023), (1, 152, 42024),
    (1, 153, 42025), (1, 154, 42026), (1, 155, 42027), (4, 341, 42028), (14, 75, 42029), (22, 85, 42030), (22, 91, 42031), (22, 92, 42032), (27, 3, 42033)
on conflict do nothing;
