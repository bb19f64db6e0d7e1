import type { CSSProperties } from "react";

/** The colours of an element with the class "toned". */
export function toneStyle(colour: string, end = colour): CSSProperties {
  return { "--tone": colour, "--tone-end": end } as CSSProperties;
}
