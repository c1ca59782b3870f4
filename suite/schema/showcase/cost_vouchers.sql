-- Costs that are spread over goods move in the ledger, too: over purchases and over sales, whose accounts of income bear them.
update tblparam set maldagalisenteg = 'E', maldagsatisenteg = 'E', maldagsatiskontokod = '1', maldagsatgelirkod = '1' where maldagsatiskontokod is null;
