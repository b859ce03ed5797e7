import { formatDate } from '@angular/common';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { DailyReportSummaryType, type TillSums } from '../../../records/daily-report.model';
import type { MyBet } from '../../../records/my-bet.model';
import type { DailyReportData, ExtraPayoutData, PayoutData, TerminalMappedData } from '../receipt-data';
import { dateText, moneyText } from './formats';
import { text } from './layout';
import type { Receipt } from './receipt';
import { textStyles } from './text-styles';
import { texts } from './texts';

const slipPair = (receipt: Receipt, name: string, value: string, margin: number): void =>
  receipt.addPair(text(name, textStyles.semibold_italic_18), text(value, textStyles.semibold_italic_18), margin);

export function dailyReportSummaryBlock(receipt: Receipt, job: DailyReportData): void {
  const { dateFrom, dateTo, summary } = job.dailyReportResponse;
  const { cashIn, returns, cashOut } = summary;
  const count = (name: string, sums: TillSums) =>
    slipPair(receipt, name, String(sums.total?.transactionsCount ?? 0), 15);
  const amount = (name: string, value: string | number | undefined, currency: string) =>
    slipPair(receipt, name, `${String(value ?? '0.00').replace('.', ',')}${currency ? ` ${currency}` : ''}`, 15);
  const income = { merchants: job.incomeMerchants, terminals: job.incomeTerminals, total: job.incomeTotal };

  const days = [...new Set([dateText(dateFrom), dateText(dateTo)])];
  receipt.addHalfLine(15);
  receipt.addCentred(text(days.join(` ${texts.to} `), textStyles.semibold_22), 15);
  receipt.addLine(15);
  count(texts.cashInTransactions, cashIn);
  count(texts.returnTransactions, returns);
  count(texts.cashOutTransactions, cashOut);
  for (const till of Object.values(DailyReportSummaryType)) {
    receipt.addLine(15);
    receipt.addCentred(text(texts[till], textStyles.bold_18), 10);
    amount(texts.cashIn, cashIn[till]?.amount, cashIn.currency);
    amount(texts.return, returns[till]?.amount, returns.currency);
    amount(texts.income, income[till], cashIn.currency);
    amount(texts.cashOut, cashOut[till]?.amount, cashOut.currency);
  }
  receipt.addLine(15);
  amount(texts.difference, job.difference, cashIn.currency);
}

export function payoutSummaryBlock(receipt: Receipt, { myBet }: PayoutData | ExtraPayoutData): void {
  const { id, currency, totalStake, payout }: MyBet = myBet;
  const row = (name: string, amount: number) => slipPair(receipt, `${name}: `, moneyText(amount, currency), 12);
  slipPair(receipt, `${texts.couponNumber}: `, String(id), 12);
  receipt.addLine(9);
  row(texts.stake, totalStake.gross);
  if (totalStake.tax > 0) row(texts.takenStakeTax, totalStake.tax);
  row(texts.wonAmount, payout.gross);
  if (payout.tax > 0) row(texts.takenPayoutTax, payout.tax);
  row(texts.payout, payout.gross - payout.tax);
}

export function payeeBlock(receipt: Receipt, { userName, userSurname, userId }: ExtraPayoutData): void {
  receipt.addLine(9);
  slipPair(receipt, `${texts.userName}: `, userName, 12);
  slipPair(receipt, `${texts.userSurname}: `, userSurname, 12);
  slipPair(receipt, `${texts.userId}: `, userId, 12);
}

/** Tells the customer that this receipt isn't a confirmed bet, and until when it can be exchanged at the counter. */
export function ticketBlock(receipt: Receipt, { created }: MyBet): void {
  const options = { wrapAt: receipt.width - 40 };
  const { preBetLiveTime } = environment.merchant.couponMerchantConfirmation;
  const end = formatDate(Date.parse(created) + preBetLiveTime, 'd MMM y, HH:mm', config.locale);
  receipt.addCentred(text(texts.notABetConfirmation, textStyles.ticket_information_header, options), 20);
  for (const line of [texts.pleaseExchangeTicket, `${texts.after} ${end} ${texts.exchangeImpossible}`])
    receipt.addRow(20, receipt.left(text(line, textStyles.ticket_information, options)));
}

export function terminalAddedBlock(receipt: Receipt, { terminalMapResponse }: TerminalMappedData): void {
  receipt.addCentred(text(terminalMapResponse.name, textStyles.bold_26), 30);
  receipt.addLine(20);
  receipt.addCentred(text(texts.terminalAdded, textStyles.semibold_22), 200);
  receipt.addLine(200);
}
