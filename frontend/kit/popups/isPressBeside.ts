import type { MouseEvent } from "react";

/** Whether a press on the page behind a popup closes it. The second half of the double click that opened it doesn't. */
export const isPressBeside = ({ target, currentTarget, detail }: MouseEvent): boolean =>
  target === currentTarget && detail < 2;
