import type { CatalogueItem } from "../../catalogue";

/** A colour as it looks; its name for whoever points at it or can't see it. */
export function ColorMark({ name, hex }: CatalogueItem["color"]) {
  return (
    <span
      role="img"
      aria-label={name}
      title={name}
      className="size-3.5 flex-none rounded-full border border-border"
      style={{ background: hex }}
    />
  );
}
