/*
 * Connects a shop's records with the calculations for farm goods. Each function asks for just the
 * fields that its calculation names, such as `BUYER` or `REMOVED`, and hands over what was read.
 * Most take the data of a period already chosen by the caller; `movedStock` and `traceBatch` take
 * the shop, because they choose the span themselves.
 */
import { batchTrace, TRACED_LINE } from "../agri/batchTrace";
import { companyClaims, REMOVED } from "../agri/companyClaims";
import { PESTICIDE_LINE, pesticideRegister } from "../agri/pesticideRegister";
import type { AnalysisDimension, ClaimRow, PesticideSaleRow, SalesAnalysisRow } from "../agri/registerRows";
import { INSPECTOR_SAMPLE } from "../agri/removalReasons";
import { ANALYSED, ANALYSED_LINE, salesAnalysis } from "../agri/salesAnalysis";
import { SOLD_LINE, type SoldArticle, soldArticles } from "../agri/soldArticles";
import { BUYER } from "../agri/soldTo";
import { REGISTERED, stockRegister } from "../agri/stockRegister";
import type { StockRegisterLine } from "../bridge/figureMethods";
import type { ReportData } from "./reportData";
import type { ReportPeriod } from "./reportFile";
import type { ShopRecords } from "./shopRecords";

/** What farm shops have to show of a period, or of everything. */

const EVER: ReportPeriod = { from: "", to: "" };

export const soldPesticides = (data: ReportData): PesticideSaleRow[] =>
  pesticideRegister(data.sales(BUYER, PESTICIDE_LINE, "agri"));

export function movedStock(shop: ShopRecords, period: ReportPeriod): StockRegisterLine[] {
  // The end is left open on purpose: movements after the period's last day are read too, and
  // `stockRegister` gets them together with the real period. Passing `period.to` here would
  // withhold them.
  const { products, moves, purchases } = shop.data({ from: period.from, to: "" });
  return stockRegister(products, moves(REGISTERED), purchases, period);
}

export function traceBatch(shop: ShopRecords, batch: string) {
  // Two empty ends read the whole history, so a batch bought in one year and sold in another is
  // found on both sides.
  const data = shop.data(EVER);
  return batchTrace(batch, data.products, data.purchases, data.sales(BUYER, TRACED_LINE));
}

export const claims = (data: ReportData): ClaimRow[] => companyClaims(data.moves(REMOVED), data.products);

/**
 * The same calculation as `claims`, with the reasons for removal given as a list of one; `claims`
 * leaves that choice to `companyClaims`.
 */
export const samples = (data: ReportData): ClaimRow[] =>
  companyClaims(data.moves(REMOVED), data.products, [INSPECTOR_SAMPLE]);

export const soldIn = (data: ReportData): SoldArticle[] => soldArticles(data.sales(["status"], SOLD_LINE));

export const analysis = (data: ReportData, dimension: AnalysisDimension): SalesAnalysisRow[] =>
  salesAnalysis(data.sales(ANALYSED, ANALYSED_LINE, "agri"), dimension);
