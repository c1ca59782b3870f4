-- A return keeps the side of its kind: a sales invoice gives goods back to a supplier, a purchase invoice takes them back from a customer.
update tblparam set
    iadesat_hes_kod = '153-01-001', iadeal_hes_kod = '610-01-001',
    iadekdvode_1 = '391-01-020', iadekdvode_2 = '391-01-010', iadekdvode_3 = '391-01-001',
    iadekdvind_1 = '191-01-020', iadekdvind_2 = '191-01-010', iadekdvind_3 = '191-01-001';
