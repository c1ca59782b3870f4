-- Visuals that can be put on a form.
create view dwgorselreh as
select inckeyno as gorselid, kod, gorseladi, 0::smallint as datatipi from dwgorsel;
