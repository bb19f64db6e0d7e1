/*
 * Lists the rows in the order given; `amount` is text that the caller has already formatted, while
 * `percent` alone sets the bar, which `ShareBar` keeps between 0 and 100.
 */
import { ShareBar } from "./ShareBar";

interface Props {
  label: string;
  /**
   * `key` has to be unique within the list; names may repeat.
   */
  rows: readonly { key: string; name: string; amount: string; percent: number }[];
}

/** Names with their amounts, each over a bar as long as its part. */
export function ShareList({ label, rows }: Props) {
  return (
    <ul aria-label={label} className="flex flex-col gap-2.5">
      {rows.map(({ key, name, amount, percent }) => (
        <li key={key}>
          <div className="mb-1 flex gap-2.5">
            <span className="min-w-0 flex-1 truncate" title={name}>
              {name}
            </span>
            <span className="font-semibold">{amount}</span>
          </div>
          <ShareBar percent={percent} />
        </li>
      ))}
    </ul>
  );
}
