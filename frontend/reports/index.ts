/** What the shop has sold, earned and has in stock. */
export { Answered } from "./Answered";
export { askFigures } from "./figures/askFigures";
export { requireFitsOnPaper, unlikeFormula } from "./figures/exportReport";
export { useFigures } from "./figures/useFigures";
export { PagedRegister } from "./PagedRegister";
export { Panel } from "./Panel";
export { ShareBar } from "./ShareBar";
export { useAnswer } from "./useAnswer";
export { usePagedAnswer } from "./usePagedAnswer";
export { useReportExport } from "./useReportExport";
