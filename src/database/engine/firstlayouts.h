// The layouts (positions and sizes of the fields) of records and settings in old files, which do not store layouts
// themselves. This list never changes: registers and fields that were added later are not in it.
#pragma once

#include <cstdint>
#include <string_view>

// A checksum of the table of letters by which old files are sorted: A to Z, then the Nordic letters.
constexpr std::uint32_t FirstOrderOfLetters = 2876972443;
constexpr std::string_view FirstLayouts = R"(register 1 CustStatVc 28:ht22 - CustCode=22:4+22
register 2 CustVc 1068:t22t62t62t62t62t62t62t22t62t62t62t22t22t6t62t4iit22it22t6t12it6t6it6at6t6t4t62t62t22t6t6t62t6i - Code=22:0+22 Name=84:22+62,0+22 Group=28:646+6,0+22 ActCode=22:0+22 ActName=84:22+62,0+22 ActGroup=28:646+6,0+22 ActSearchKey=44:722+22,0+22 ActDepartment=28:1060+6,0+22
register 3 ItemVc 428:t22t62t12at22t12ait6at12ait12aat22t6at22at22idt6t4aiah 68:t6t62 Code=22:0+22 Name=84:22+62,0+22 Group=28:166+6,0+22 InvCode=34:188+12,0+22 ActCode=22:0+22 ActName=84:22+62,0+22 ActGroup=28:166+6,0+22
register 4 GoodsInVc 292:nddt62ht22t62nt12it6aiaaaaa 292:t22at62at32nt22at22t32at22 SerNr=4:0+4 PONr=8:168+4,0+4 TransDate=12:10+6,0+4
register 5 InvoiceVc 1396:ndt22hdt62t62t62t62t22t62it4niinant62t6iiit6t62it12t62nt2t6adt6t6indt6aat22t4t62t22aaaaaaat22t6t62t62t62t62t6t12t22t12at4t6t32t22t22t12 424:it22aaaat12t62naaat102t4t22t32at32 SerNr=4:0+4 InvDate=12:4+6,0+4 TransDate=12:660+6,0+4 CustCode=28:10+22,0+4 OrderNr=8:380+4,0+4 SalesMan=16:638+6,4+6,0+4 RefStr=36:1306+32,0+4
register 6 ItemStatusVc 148:aaaaaaat22t12 - ItemCode=34:112+22,134+12
register 7 OrderVc 1160:ndt22ht62t62t62t62t22t62iiiit4t62t6t6t6t12t6t6t6t62t62t62t62t6t6t22iiat22it62aat6t62t6iaaaaaiit12t4t6t22t22t22 452:it22aaaat12aaat62aat102t4t22t32at32 SerNr=4:0+4 OrdDate=12:4+6,0+4 CustCode=28:10+22,814+2,0+4 OSCU=28:814+2,10+22,0+4 OSFlag=8:814+2,0+4 OSObjects=68:814+2,380+62,0+4 ShipFlag=8:372+2,0+4 PRCode=28:792+22,0+4 OrdSelCode=12:912+6,0+4
register 8 ShipVc 768:nndt22t62t62t62t62it6it12t6t22aaat62t62t62t62t62t62iinh 296:nt22aaat102t32at12t22t32 SerNr=4:0+4 OrderKey=8:4+4,0+4 ShipDate=12:8+6,0+4 CustCode=28:14+22,0+4
register 9 SimulationVc 160:nt62dt6t22aaahiii 132:t12t62t22t4aa SerNr=4:0+4 TransDate=12:66+6,0+4
register 10 ReceiptVc 180:nt62t4iadiadt6haaai 120:iindt22ant62 SerNr=4:0+4 TransDate=12:112+6,0+4
register 11 TransactionVc 168:ndt62dt6haaat22iiiii 256:iit12t62aat4aaaat62t6nii/iidt6d/iindi/iindi Number=8:160+2,0+4 TransDate=12:72+6,160+2,0+4
register 12 ItemStatVc 28:ht22 - ArtCode=22:4+22
register 13 OpenInvVc 188:nadt22aadit6t62iat12 - InvNr=4:0+4 DueDate=12:20+6,0+4 RebDate=12:80+6,0+4 CustCode=28:26+22,0+4
register 14 ItemGroupVc 136:t6t62t12t12ait12t4t4t4 - Code=6:0+6
register 15 ObjectVc 156:t22t62t6it62i - Code=22:0+22 OTCode=28:84+6,0+22
register 16 AccountVc 104:t12t62it4t6t12iii - AccNumber=12:0+12 ActAccNumber=14:0+12,102+2 ActComment=76:12+62,0+12,102+2
register 17 BalanceVc 40:t12t22h - Account=34:0+12,12+22 ObjAccKey=34:12+22,0+12
register 18 AccIndexVc 32:nndt12ii - Account=32:14+12,8+6,26+2,28+2,0+4,4+4
register 19 AutoTransVc 80:ht12t62 144:t12t62t22t22t22t4 Code=12:4+12
register 20 BudgetVc 204:t12t62t6t62aaadh 84:dt62a Account=74:0+12,12+62 ObjAccKey=74:12+62,0+12
register 21 RevBudgetVc 184:t12t62t62aaddh 84:dt62a Account=74:0+12,12+62 ObjAccKey=74:12+62,0+12
register 22 BFVc 88:ht6t62a 16:a Code=6:4+6
register 23 DelTermsVc 72:t6t62h 68:t6t62 Code=6:0+6
register 24 ObjTypeVc 72:t6t62ii - Code=6:0+6
register 25 BalRowVc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 26 ResRowVc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 27 SupplierVc 852:t22t62t62t62t62t62t22t22t62t4it14t32t12t12t22t32t12it6t6t22t6t6t6t6t22t62t62t4t62 - Code=22:0+22 Name=84:22+62,0+22 Group=28:582+6,0+22
register 28 PurchInvVc 544:ndadt22it4t22t62ddt32t32t6adiat12t22t22t6t6ait4t62ait62it4nadiih 224:iit12t62t62at22at22t4//ii SerNr=4:0+4 InvoiceNr=48:34+22,62+22,0+4 VECode=28:62+22,0+4 TransDate=12:244+6,0+4 DueDate=12:534+2,146+6,0+4 RebDate=12:534+2,528+6,0+4 APVECode=28:62+22,534+2,0+4 APSerNr=6:0+4,534+2 APVEName=68:84+62,534+2,0+4 APInvoiceNr=52:34+22,534+2,62+22,0+4
register 30 SuppPayVc 240:nt62t6ddt4t62iiiat6aaadih 204:iint32t62at22t62 SerNr=4:0+4 SentFlag=8:152+2,0+4 TransDate=12:78+6,0+4
register 31 SuppStatVc 28:ht22 - VECode=22:4+22
register 32 SuppHistVc 40:t22innd - VECode=32:0+22,22+2,24+4,28+4 VETransKey=40:0+22,32+6,22+2,24+4,28+4 VIKey=38:28+4,32+6,22+2,24+4,0+22 OnAcc=36:0+22,28+4,22+2,24+4
register 33 ActivityVc 240:t22dt6t6t62t62t6it62h 68:t6t62 CUCode=46:0+22,22+6,28+6,34+6,164+6 Person=48:34+6,170+2,22+6,0+22,28+6,164+6 TransDate=46:22+6,34+6,0+22,28+6,164+6
register 34 BalRow1Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 35 BalRow2Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 36 BalRow3Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 37 BalRow4Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 38 BalRow5Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 39 ResRow1Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 40 ResRow2Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 41 ResRow3Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 42 ResRow4Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 43 ResRow5Vc 380:nt102t62iiiit102t102 - SerNr=4:0+4
register 44 UserVc 748:t6t62t22t6t22nnnnnnnnit62t6t12t12t62t22t6aaait102t62t62t62t62t6h 28:t6t22 UserCode=6:0+6
register 45 ContractVc 1188:t22ndht62t62t62t62t22t62it4it6it6t62it62t6at6t6aat22t4t62aaaaaaat22t6t62t62t62t62t6t12t22t12addiiiidat6t6 348:it22at102t6aaat12t62aat4t22a SerNr=4:24+4 CustCode=28:0+22,24+4 PostCode=68:226+62,24+4
register 46 AccessVc 72:t6t62h 8:iiii Code=6:0+6
register 47 ExchRateVc 28:t6da - CurncyCode=12:0+6,6+6
register 48 SuppCatVc 80:t6t62t12 - Code=6:0+6
register 49 CustHistVc 56:nndidt22t12 - MainKey=40:22+22,8+6,14+2,0+4,4+4 IVKey=44:4+4,14+2,16+6,22+22,8+6,0+4 OnAcc=40:4+4,14+2,22+22,8+6,0+4 CustTransKey=44:22+22,16+6,8+6,14+2,0+4,4+4 AccNr=56:44+12,16+6,22+22,8+6,14+2,0+4,4+4 TransDate=44:16+6,22+22,8+6,14+2,0+4,4+4
register 50 PriceVc 120:t6t62t22iat12 - PriceList=28:0+6,68+22
register 51 AccAmountVc 200:nt62dt6t62iaaahii 68:t12t22aa SerNr=4:0+4
register 52 EmplTypeVc 76:t6t62ih 28:t6t22 Code=6:0+6
register 53 ProjectVc 1308:t22t22t62t62t62t62t62iit6t62ddiiidit62iiiiaait24t6t62t62t62t62t62t62t62t62t62t62aat62h 104:dnt22t6t62 Code=22:0+22 CustCode=44:22+22,0+22 PRLeader=28:358+6,0+22 PRClass=28:582+6,0+22 Name=84:44+62,0+22 CustName=84:292+62,0+22
register 54 TimeSheetVc 120:ndiit6t62haa 144:dt6t22t22at62iiii SerNr=4:0+4 RegDate=12:4+6,0+4
register 55 QTVc 1012:nhdt22t62t62t62t62t22t62it4t22t6t6t12t6t6t6t62t62t62t62t6t6t22aiit22t62iidt6iaaaaat6t6t4t22t22t22t6 396:it22aaaat12t62aat4t12t32at102t32 SerNr=4:0+4 QTDate=12:8+6,0+4
register 56 ItemSupplierVc 304:t22t22t22t42ait62naat32at22t6h 64:t62 MainKey=66:0+22,22+22,44+22 DefaultChoice=72:0+22,124+2,188+4,22+22,44+22 Vendor=66:22+22,0+22,44+22 VEItemCode=66:22+22,44+22,0+22
register 57 PayTermsVc 100:t4inant62h 68:t6t62 TermCode=4:0+4
register 58 POVc 880:nt22dhiit62t62t62t62t62t62t62t62t62t22t12t12t6t6t6t6aiiaaaniit4at22t22t6it62 396:iit22t22at102aaat4t62aaaaat32 SerNr=4:0+4 VECode=28:4+22,38+2,0+4 OSFlag=8:742+2,0+4 TransDate=12:26+6,0+4
register 59 FifoVc 68:t22t12indiaii - ItemCode=40:0+22,40+6,34+2,36+4,64+2,66+2 FIFO=38:0+22,64+2,40+6,34+2,36+4,66+2
register 60 AssetVc 440:t22t62t6t6t12t22dt62aadt22t62t58haaadi 100:dt6t6at62 Code=22:0+22 ATClass=28:84+6,0+22
register 61 DepartmentVc 68:t6t62 - Code=6:0+6
register 62 PriceListVc 144:t6t6t62it62h 72:t62t6i Code=6:0+6
register 63 PriceFormulaVc 124:t6t62iaaia - Code=6:0+6
register 64 QtyLevelVc 216:t6t62iaaaaaaaaa - Code=6:0+6
register 65 CustCatVc 92:t6t62t6t6t12 - Code=6:0+6
register 66 DiscMatrixVc 240:t6t62t6aaaaaaaaaah 172:t6t6aaaaaaaaaa Code=6:0+6
register 67 AttachedVc 76:int62h 64:t62 SourceReg=8:0+2,4+4
register 68 TimeBudgetVc 248:t22t22t62iaat62iadah 136:t6aaaaaaaa PRCode=44:0+22,22+22
register 69 TimeEntryVc 60:ndt22t6t22 - EMCode=60:32+6,4+6,10+22,38+22,0+4 Item=60:32+6,10+22,4+6,38+22,0+4 PRCode=60:32+6,38+22,4+6,10+22,0+4 SheetNr=60:0+4,4+6,10+22,32+6,38+22
register 70 ProjCostVc 36:ndt22i - PRCode=36:10+22,4+6,32+2,0+4
register 71 CustPriceVc 88:ht22t62 56:t22aa CustCode=22:4+22
register 72 CostBudgetVc 248:t22t22t62iaat62iadah 176:t62aaaaaaa PRCode=44:0+22,22+22
register 73 TimePriceVc 88:t22t62h 104:t6aaaaaa ArtCode=22:0+22
register 74 CountryVc 68:t6t62 - Code=6:0+6
register 76 RecipeVc 152:t22t62aahaa 148:t22t62aaaa Code=22:0+22
register 77 ProdVc 192:nt62iidaht22t62t12 180:t22t62aaaat32 SerNr=4:0+4
register 78 LocationVc 380:t12t62t62t62t62t62t22t22t12 - Code=12:0+12
register 79 RsVc 12:iiiii - rn=2:6+2
register 80 RepDefVc 88:it22t62 - RepNr=2:0+2
register 81 USRowVc 92:t6t62t22 - UserCode=6:0+6
register 82 PrintSelVc 4:ii - Media=2:0+2
register 83 DocRowVc 200:iaaaat22t102iiii - Kind=2:0+2
register 84 PageSetupVc 16:t6iih - Sign=10:0+6,6+2,8+2
register 91 DocVc 488:ht22t62iiiiiit62it62t2t62t2t62t2t62t2t62t2i 200:iaaaat22t102iiii Code=22:4+22
register 92 StockMovVc 140:ndt62t12t12iht6t6ad 192:t22at62t32at22a SerNr=4:0+4 TransDate=12:132+6,0+4
register 93 StyleVc 136:t22t62t22iit22ii - Code=22:0+22
register 99 RcVc 1296:iiiiit22niiiiiit256t256t256t32didinniiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiit62t6t32iit22t22t40iiiiiinndt20it22iaaaaadidt4i - rn=2:6+2
register 100 CustAccVc 208:t22t62t22t62t6t12t22 - Code=22:0+22
register 101 IntCodeVc 68:t6t62 - Code=6:0+6
register 102 IntRateVc 80:ht6t62d 16:a Code=12:4+6,72+6
register 103 SerialHistVc 80:t22t12t32din - ItemCode=80:0+22,66+6,72+2,76+4,34+32,22+12
register 104 SerialStatusVc 84:at22t32t12 - SerialItem=66:16+22,38+32,70+12
register 109 ExpenseVc 220:nait6t62t6hdt6at6it62ai 200:iit12t62t22at22at22t4a SerNr=4:0+4
register 110 PersPayVc 200:nt62t6addt2t6iiihat6aaadi 112:iit6t22t62a SerNr=4:0+4
register 111 PersHistVc 20:t6ind - PersonCode=12:0+6,6+2,8+4 PersTransKey=20:0+6,12+6,6+2,8+4
register 112 CustItemStatVc 48:t22t22h - CustCode=44:0+22,22+22
register 115 WRVc 68:t6t42iiiiiiiii - Sign=48:0+6,6+42
register 116 ContactVc 604:t22t62t62t62t62t62t22t22t62t102t62 - Contact=84:0+22,84+62
register 118 PayBracketVc 108:t14t62it12t12ih 64:aaaa Code=14:0+14
register 119 PersonVc 364:t22t62t62ht62t6iit14t62t32t32 76:t14t14t22ad PerCode=22:0+22 DepCode=28:214+6,0+22
register 120 PayTypeVc 168:t14t62it12t12t62h 16:t14 Code=14:0+14
register 121 ObjIndexVc 36:nt22id - SerNr=34:0+4,4+22,26+2,28+6
register 122 DeprModelVc 92:t6t62iai - Code=6:0+6
register 123 DelModeVc 72:t6t62h 68:t6t62 Code=6:0+6
register 124 UnitVc 72:t6t62h 68:t6t62 Code=6:0+6
register 125 PercentRuleVc 72:t6t62h 40:t22a Code=6:0+6
register 126 PaySlipVc 192:ndt62diiit22t22t12haaa 156:t12t62at62 SerNr=4:0+4 TransDate=12:72+6,0+4 PerCode=32:106+22,72+6,0+4 DepCode=24:128+12,72+6,0+4
register 127 ProFormaVc 512:ndt22ht62t62t62t62t62it4t6t6t6it6at6t12aaaaaa 320:t22aaaat12t62aat102t4a SerNr=4:0+4
register 128 OrderClassVc 68:t6t62 - Code=6:0+6
register 129 InvSourceVc 12:inh 108:int6at22aaai DocKind=8:0+2,4+4
register 130 BatchTextVc 60:ht22t32 104:t102 ArtCode=54:4+22,26+32
register 132 BankVc 360:t6t62t62t62t62t42t42t22 - Code=6:0+6
register 133 ActTypeVc 68:t6t62 - Code=6:0+6
register 134 TextTypeVc 68:t6t62 - Code=6:0+6
register 135 CustClassVc 76:t6t62t6 - Code=6:0+6
register 136 CustClassTypeVc 68:t6t62 - Code=6:0+6
register 137 WorkOrderVc 256:nnt6t62t22t62ht62t22d 112:nt62aadd SerNr=4:0+4
register 138 CashInVc 476:naaadt4t6t6t62t22t62t62t62t62t62t4i - SerNr=4:0+4 TransDate=12:52+6,0+4
register 139 CashOutVc 252:nadt4t6t6t62t22t62t62i - SerNr=4:0+4 TransDate=12:20+6,0+4
register 140 CounterVc 96:t22t62t12 - Code=22:0+22
register 141 VariantVc 76:t6t62t6 - Code=6:0+6
register 142 VariantGroupVc 68:t6t62 - Code=6:0+6
register 143 StockOutVc 188:nhdt12it12t22t62t62 296:t22t102t32aat12t22t62t12 SerNr=4:0+4 TransDate=12:8+6,0+4
register 144 BankTransVc 352:nniidt6ddt16t32t36t18daat6at42t42t32t32h 380:nt20dddiiit2t2nat36t36t16it2t22t10it62t62t52ii SerNr=4:0+4 ImportDate=12:12+6,0+4
register 146 LinkedDocVc 84:t22t62 - Code=22:0+22
register 147 BankLineVc 104:nnt36ddiiiiiiiat16 - BankTransNr=6:0+4,56+2
register 148 ProjTransVc 264:ndiit22t22t6aaaaandt12it62iaa - MainKey=66:36+22,10+2,14+22,0+4,12+2,58+6,4+6 InvKey=70:144+4,36+22,10+2,14+22,58+6,4+6,0+4,12+2 EMCode=66:58+6,4+6,36+22,10+2,14+22,0+4,12+2 TransDate=64:4+6,10+2,0+4,12+2,36+22,14+22,58+6 SourceKey=64:0+4,10+2,12+2,36+22,14+22,58+6,4+6
register 149 ProjBudgetVc 124:t22t62hiiaa 212:t22t62t40aaaat6iiidn PRCode=22:0+22
register 155 UserReportVc 48:t6iiaiia - UserCode=6:0+6
block 129 CompanyBlock 668:t62t62t62t62t22t22t32t62t62t2t2it22iiiiiiiiiiiiiiiiiiiiddt22iit22t22iiiit24iiiit30 -
block 130 AccConvBlock - 104:t4t12t12t62t12
block 131 PayModesBlock - 264:t4t12t62t62t62t62
block 132 LastNumbersBlock 128:nnnnnnnt22nnnnnnnndt22dnn -
block 133 SalesAccBlock 304:t12t12t12t12t12t12t12it6t6iit12t12t12t12iiit12t12t12t12t12t12t12t4t4t4t12iit12t12t12 -
block 134 InterestBlock 92:aant4iit22it22 -
block 135 PayPeriodBlock 12:dd -
block 136 PeriodsBlock - 88:ddt12t62
block 137 LockDatesBlock 36:dddddd -
block 138 CostModelBlock 4:i -
block 139 ReminderTextBlock 560:t62t62t62t62t62t62t62t62t62 -
block 140 InvoiceFormBlock - 64:t6t6nt22t22n
block 141 ReminderFormBlock - 64:t6t6nt22t22n
block 142 InterestFormBlock - 64:t6t6nt22t22n
block 143 CashInvFormBlock - 64:t6t6nt22t22n
block 144 CreditNoteFormBlock - 64:t6t6nt22t22n
block 145 FormatsBlock 16:iiiit2t2t2 -
block 146 PickingFormBlock - 64:t6t6nt22t22n
block 147 PurchOrderFormBlock - 64:t6t6nt22t22n
block 148 StatementFormBlock - 64:t6t6nt22t22n
block 149 FiscalYearsBlock - 20:t6ddi
block 150 KeyFiguresBlock - 324:t6t62t256
block 151 OrderFormBlock - 64:t6t6nt22t22n
block 152 ProductionNrBlock - 44:nnddt22
block 153 PurchaseBlock 20:iiiit12 -
block 154 SuppPayFormBlock - 64:t6t6nt22t22n
block 155 PurchAccBlock 160:t12t12t12t12t12t12t12t12t12iit12t12t4t4t4t12 -
block 156 FormulaListBlock - 324:t6t62t256
block 157 PayStmtFormBlock - 64:t6t6nt22t22n
block 158 ShipmentForm2Block - 64:t6t6nt22t22n
block 160 ShipmentFormBlock - 64:t6t6nt22t22n
block 162 PrintersBlock - 68:t22t22t22
block 163 RepDefsBlock - 88:it22t62
block 164 KeyFigures1Block - 324:t6t62t256
block 165 KeyFigures2Block - 324:t6t62t256
block 166 KeyFigures3Block - 324:t6t62t256
block 167 KeyFigures4Block - 324:t6t62t256
block 168 KeyFigures5Block - 324:t6t62t256
block 170 AutoActionBlock 12:iiiiii -
block 172 CurrencyBlock - 72:t6t62i
block 173 ControlAccBlock - 16:it12
block 174 CustLabelFormBlock - 64:t6t6nt22t22n
block 175 ObjTypeCheckBlock - 68:t6t62
block 178 QuotationFormBlock - 64:t6t6nt22t22n
block 179 DownPaymentBlock 296:t4t22ait62t62t62t62 -
block 180 OrderForm2Block - 64:t6t6nt22t22n
block 181 LanguagesBlock - 68:t6t62
block 182 RoundOffBlock 8:iii -
block 183 InvoiceForm2Block - 64:t6t6nt22t22n
block 184 InvoiceForm3Block - 64:t6t6nt22t22n
block 185 InvoiceForm4Block - 64:t6t6nt22t22n
block 186 FreightBlock 40:t22a -
block 187 InvoiceNrBlock - 44:nnddt22
block 188 ReceiptNrBlock - 44:nnddt22
block 189 PurchInvNrBlock - 44:nnddt22
block 190 SuppPayNrBlock - 44:nnddt22
block 191 SimulationNrBlock - 44:nnddt22
block 192 OrderNrBlock - 44:nnddt22
block 193 ShipmentNrBlock - 44:nnddt22
block 194 GoodsInNrBlock - 44:nnddt22
block 195 QuotationNrBlock - 44:nnddt22
block 196 TimeSheetNrBlock - 44:nnddt22
block 197 TransactionNrBlock - 44:nnddt22
block 198 PurchOrderNrBlock - 44:nnddt22
block 199 PostingBlock 84:ididididididididididi -
block 200 AssetClassBlock - 168:t6t12t12t62t62t12
block 201 ProjectSetBlock 280:t62t62t62t62t22iiii -
block 202 CostAccBlock 20:iit12ii -
block 203 StockBlock 16:t12ii -
block 204 StockMoveNrBlock - 44:nnddt22
block 205 CreditLimitBlock 12:iiiii -
block 207 StockMoveFormBlock - 64:t6t6nt22t22n
block 208 VATCodesBlock - 120:t4t32aat12t12at12
block 209 ItemLabelFormBlock - 64:t6t6nt22t22n
block 210 GoodsInFormBlock - 64:t6t6nt22t22n
block 211 QuoteClassBlock - 68:t6t62
block 212 GoodsInLabelBlock - 64:t6t6nt22t22n
block 214 PayMatrixBlock - 72:t12t12t12t12t12t12
block 215 ProjectFormBlock - 64:t6t6nt22t22n
block 216 CashPayBlock - 76:t12t62
block 217 AssetLabelFormBlock - 64:t6t6nt22t22n
block 218 ContractClassBlock - 68:t6t62
block 219 AgeLimitsBlock 8:nn -
block 220 PlanDelBlock 4:i -
block 221 ShipLabelFormBlock - 64:t6t6nt22t22n
block 222 CustomerFormBlock - 64:t6t6nt22t22n
block 223 RecipePrintBlock 4:ii -
block 224 BankFileBlock 80:idiit22t6t12iit22i -
block 225 ProductionFormBlock - 64:t6t6nt22t22n
block 226 TimeSheetFormBlock - 64:t6t6nt22t22n
block 227 ProjectClassBlock - 68:t6t62
block 228 ContractFormBlock - 64:t6t6nt22t22n
block 229 CashInFormBlock - 64:t6t6nt22t22n
block 230 CashOutFormBlock - 64:t6t6nt22t22n
block 231 CashInNrBlock - 44:nnddt22
block 232 CashOutNrBlock - 44:nnddt22
block 233 SpareFormBlock - 64:t6t6nt22t22n
block 234 StockIssueNrBlock - 44:nnddt22
block 235 PersPayFormBlock - 64:t6t6nt22t22n
block 236 BankTransNrBlock - 44:nnddt22
block 238 SysMakeBlock - 64:t62
block 240 StockIssueFormBlock - 64:t6t6nt22t22n
block 242 ExpenseNrBlock - 44:nnddt22
block 243 PersPayNrBlock - 44:nnddt22
block 244 CodeConvOnBlock 4:i -
block 245 ConvAccBlock - 24:t12t12
)";
