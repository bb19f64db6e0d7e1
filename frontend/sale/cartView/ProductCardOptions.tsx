import type { LineColor } from "../../../shared/records/sale";

interface Props {
  /** Says it all in one line, in place of the rest. */
  summary?: string;
  size?: string;
  color?: LineColor;
  /** Stands in for the colour of an item that has none. */
  description?: string;
}

/** What tells an item from the others of its product. */
export function ProductCardOptions({ summary, size, color, description }: Props) {
  if (summary) {
    return (
      <span title={summary} className="block truncate text-sm text-accent">
        {summary}
      </span>
    );
  }
  return (
    <>
      {color?.name && color.name !== "No Color" ? (
        <ColorName color={color} />
      ) : (
        description && <span title={description}>{description}</span>
      )}
      {size && size !== "No Size" && <span className="badge badge-neutral">{size}</span>}
    </>
  );
}

export function ColorName({ color }: { color: LineColor }) {
  return (
    <span className="inline-flex max-w-full items-center gap-1 align-bottom">
      <span className="size-2.5 flex-none rounded-full border border-border" style={{ background: color.hex }} />
      <span className="truncate">{color.name}</span>
    </span>
  );
}
