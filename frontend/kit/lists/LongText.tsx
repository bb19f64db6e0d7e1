/** A text on up to two lines of a cell, and whole for whoever points at it. */
export function LongText({ children }: { children: string }) {
  return (
    <span title={children} className="line-clamp-2 text-ellipsis whitespace-normal">
      {children}
    </span>
  );
}
