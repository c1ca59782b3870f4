-- Three scripts to learn from. They run once an administrator has saved one in "Script Tanımları" and agreed to the switch.
insert into tblkosulmas (kosul_kod, aciklama, vadeiskveyafaiz, ekkosultopla, sipfyengectargun, cirodakullan)
values ('MIKTAR', 'Miktar iskontosu (script)', 'H', 'H', 'E', 'H');
insert into tblkosgenel (kosul_kod, baslangictar, kapatilmis, iskorani, vadegunu, listefiati, miktut, deger2)
values ('MIKTAR', date '2020-01-01', 'H', 0, 30, 1, 'T', 0);
insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, vadegunu, listefiati)
values ('MIKTAR', date '2020-01-01', 'STK-001', 30, 1), ('MIKTAR', date '2020-01-01', 'STK-002', 30, 1);

insert into tblkosscript select $vb$' Ek koşulların iskontosu ikinci satır iskontosuna eklenir.
For i = 0 To KosulDetaylar.DetaySayisi - 1
    SonucDetay.IskOranlari(2) = SonucDetay.IskOranlari(2) + KosulDetaylar.Detay(i).IskOranlari(1)
Next

' MIKTAR koşulu: 10 adetten itibaren %5, 50 adetten itibaren %10 ve 60 gün vade. Fiyatı olmayan stoklar hariç.
If SonucDetay.Kod = "MIKTAR" Then
    KorDB.RecSQL "SELECT SATIS_FIAT1 FROM STSABIT WHERE STOK_KODU = " & _
        KorvanCore.KorLibDB.Trnk(SonucDetay.KalemStokKodu)
    If KorDB.Fields(0).AsFloat > 0 Then
        If SonucDetay.KalemMiktar >= 50 Then
            SonucDetay.IskOranlari(1) = 10
            SonucDetay.Vade = 60
        ElseIf SonucDetay.KalemMiktar >= 10 Then
            SonucDetay.IskOranlari(1) = 5
        End If
    End If
End If$vb$ where not exists (select from tblkosscript);

insert into tblformscript (formadi, vbscript) values ('TGnlFatFrm', $vb$' Belge giriş ekranı. Bileşenler adlarıyla, form KorvanForm adıyla kullanılır.
Sub OnKorScrSys_FormAcilis
    KorvanForm.BuildCustomMenu Array("Carinin fatura sayısı")
End Sub

Sub Miktar_OnExit
    If IsNumeric(Miktar.Text) Then
        If CDbl(Miktar.Text) > 10000 Then KorvanCore.KorLibWin32.RaiseKorvanException "Miktar 10.000'i geçemez."
    End If
End Sub

Sub mnKullaniciIslemleri_OnClick(Sender)
    Set q = KorvanCore.KorLibDB.GetNewQuery
    q.RecSQL "SELECT COUNT(*) FROM FATUIRS WHERE FTIRSIP IN ('1', '2') AND CARI_KODU = " & KorvanCore.KorLibDB.Trnk(CariKod.Text)
    MsgBox "Carinin " & q.Fields(0).AsInteger & " faturası var."
End Sub$vb$), ('TRaporForm 1/26', $vb$' KDV icmali bitince altına bir satır ekler: ödenecek KDV'nin üstündeki alış ve satış KDV'sinin toplamı.
Sub OnKorScrSys_RaporKapanis
    With RaporBook
        satir = .LastRow + 2
        sutun = 3
        kayma = 1                          ' formüller FormulaOne raporunda 1'den, diğerinde 0'dan sayılır
        If .IsFormulaOne Then kayma = 0
        .TextRC(satir, 2) = "Alış + satış"
        .FormulaRC(satir - kayma, sutun - kayma) = "SUM(C" & (satir - 4) & ":C" & (satir - 3) & ")"
        .SetSelection satir, 1, satir, sutun
        .FontBold = True
        .NumberFormat = "#,##0.00"
    End With
End Sub$vb$) on conflict do nothing;
