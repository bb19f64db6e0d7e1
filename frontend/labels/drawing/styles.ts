import { CANVAS_DPI } from "../designs/measures";

/** Style properties with their values; those without one are left out. */
export type Styles = Readonly<Record<string, string | number | false | undefined>>;

/** An element of a label: its styles hold nothing that somebody has typed, its content is markup. */
export function box(styles: Styles, content = "", className?: string): string {
  const given = Object.entries(styles).filter(([, value]) => value !== undefined && value !== false);
  const style = given.map(([name, value]) => `${name}:${value}`).join(";");
  return `<div${className ? ` class="${className}"` : ""} style="${style}">${content}</div>`;
}

/** Writes the measures of a design as lengths of a drawing, with `scale` screen pixels to one canvas pixel. */
export function lengthsAt(scale: number) {
  const ofCanvas = (pixels: number) => `${(pixels * scale).toFixed(2)}px`;
  return { ofCanvas, ofMm: (mm: number) => ofCanvas(mm * CANVAS_DPI) };
}

export type Lengths = ReturnType<typeof lengthsAt>;

/** The letters g and y reach below a line this low, and would lose their ends. */
const ONE_LINE_ROOM = { padding: "0 0 0.1em", margin: "0 0 -0.1em" };
/** Where a centred text is cut, its dots stand beside the line. */
const LINES_ROOM = { padding: "0 0.5em 0.1em", margin: "0 -0.5em -0.1em" };

/** Cut with an ellipsis where the room ends. */
export const CUT: Styles = { overflow: "hidden", "text-overflow": "ellipsis", "white-space": "nowrap" };

export const ONE_LINE: Styles = { ...ONE_LINE_ROOM, ...CUT };

export const upToLines = (lines: number): Styles => ({
  ...LINES_ROOM,
  overflow: "hidden",
  display: "-webkit-box",
  "-webkit-box-orient": "vertical",
  "-webkit-line-clamp": lines,
  "overflow-wrap": "anywhere",
});

export const FLEX_SIDES = { left: "flex-start", center: "center", right: "flex-end" } as const;

/** A label's own box, on white whatever page it stands in, and never torn by the end of a sheet. */
export const LABEL: Styles = {
  position: "relative",
  "box-sizing": "border-box",
  overflow: "hidden",
  background: "#fff",
  color: "#000",
  "white-space": "normal",
  "break-inside": "avoid",
  "page-break-inside": "avoid",
};
