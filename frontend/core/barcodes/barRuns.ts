/** One bar or space of a symbol, `w` modules wide. */
export interface BarRun {
  w: number;
  bar: boolean;
}

/** Bars and spaces in turn, from their widths. */
export function fromWidths(widths: readonly number[]): BarRun[] {
  return widths.map((w, index) => ({ w, bar: index % 2 === 0 }));
}

/** Bars and spaces from single modules, such as "1101". */
export function fromModules(modules: string): BarRun[] {
  return (modules.match(/0+|1+/g) ?? []).map((run) => ({ w: run.length, bar: run.startsWith("1") }));
}
