-- Cost groups of work orders, with their names.
create view isemrimaligrup as
    select i.isemrino, i.grupkod, g.isim, i.miktar from tblisemrimaligrup i join tblmaligrup g on g.grupkod = i.grupkod;
