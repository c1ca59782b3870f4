-- The boxes of envelopes and their tools; and the programs that are only rights of their menus.
insert into program (modul_no, program_no, program_ad) values
    (1, 112, 31133), (1, 965, 31134), (1, 129, 31135), (1, 127, 31136),
    (1, 97, 31132), (1, 98, 31125), (1, 99, 31126), (1, 134, 31128),
    (1, 90, 31137), (1, 93, 31138), (1, 94, 31139), (1, 95, 31140), (1, 96, 31141),
    (1, 142, 31142), (1, 144, 31143), (1, 149, 31144), (1, 150, 31145)
on conflict do nothing;
