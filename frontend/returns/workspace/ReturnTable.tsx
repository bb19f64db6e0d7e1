import type { MouseEvent, ReactNode } from "react";

interface Props {
  label: string;
  /** Decides how wide the columns are. */
  className: string;
  titles: readonly string[];
  /** The rows, each with the quantity that comes back. */
  children: ReactNode;
  /** What stands below while there are no rows. */
  foot?: ReactNode;
}

/** Goods that come back, line by line. */
export function ReturnTable({ label, className, titles, children, foot }: Props) {
  return (
    <div className="card list-frame">
      <table aria-label={label} className={className}>
        <thead>
          <tr>
            {titles.map((title) => (
              <th key={title} scope="col" className="list-head sticky top-0 z-1">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard reaches the quantities by themselves */}
        <tbody onClick={focusQuantity}>{children}</tbody>
      </table>
      {foot}
    </div>
  );
}

/** Wherever a row is pressed, the cursor goes into its quantity. */
function focusQuantity({ target }: MouseEvent): void {
  if (!(target instanceof Element) || target.closest("input, button")) return;
  const field = target.closest("tr")?.querySelector<HTMLInputElement>("input:enabled");
  field?.focus();
  field?.select();
}
