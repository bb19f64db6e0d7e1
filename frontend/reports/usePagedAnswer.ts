import type { FigureAnswer, FigureAsked, FigureName, PageAsked, RowsPage } from "../../shared/bridge/figureMethods";
import { pagesOf, usePageNumber } from "../kit";
import { useAnswer } from "./useAnswer";

type PagedName = { [Name in FigureName]: FigureAnswer<Name> extends RowsPage<unknown> ? Name : never }[FigureName];

/** Rows on a page of the registers, which are read rather than searched. */
const REGISTER_PAGE = 100;

/** A table that can be as long as the shop's history, one page at a time. Another question begins with the first one. */
export function usePagedAnswer<Name extends PagedName>(
  name: Name,
  asked: Omit<FigureAsked<Name>, keyof PageAsked>,
  pageSize = REGISTER_PAGE,
) {
  const [page, setPage] = usePageNumber([JSON.stringify(asked)]);
  const figures = useAnswer(name, { ...asked, page, pageSize } as FigureAsked<Name>);
  const total = (figures.value as RowsPage<unknown> | undefined)?.count ?? 0;
  return { figures, pages: { ...pagesOf(total, pageSize, page), setPage } };
}
