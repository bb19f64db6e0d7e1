import { type KeyboardEvent, type MouseEvent, memo, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { classes } from "../classes";
import type { Column } from "./columns";
import type { Tone } from "./statTone";
import { type FittingColumn, leastWidth, useFittingColumns } from "./useFittingColumns";
import { useVisibleRows } from "./useVisibleRows";

interface Props<Row> {
  /** What the list holds, for assistive technology. */
  label: string;
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  /** By its place for rows without a state of their own: they are then drawn anew in half the time. */
  rowKey(row: Row, place: number): string | number;
  /** A press on a row, or Enter. It makes the rows reachable with the arrow keys. */
  onOpen?(row: Row): void;
  /** Rows on a ground of their own, such as unread ones. */
  standsOut?(row: Row): boolean;
  /** Rows on the ground of what they say, such as a shortage. */
  rowTone?(row: Row): Tone | undefined;
  /** The key of the row that is marked as chosen. */
  chosen?: string | number;
  /** The newest rows come last: the list opens there, and goes there when its rows change. */
  newestLast?: boolean;
  /** Shown while there are no rows, usually an `EmptyState`. */
  empty: ReactNode;
  /** There are no records, though rows such as an opening balance stand there. */
  isEmpty?: boolean;
}

/** A list of records. On a `Page` it takes the room that is left and scrolls by itself. */
export function DataTable<Row>({
  label,
  columns: allColumns,
  rows,
  rowKey,
  onOpen,
  standsOut,
  rowTone,
  chosen,
  newestLast,
  empty,
  isEmpty = rows.length === 0,
}: Props<Row>) {
  const frame = useRef<HTMLDivElement>(null);
  const columns = useFittingColumns(frame, allColumns);
  const { first, end, rowHeight, bringUp } = useVisibleRows(frame, rows.length, newestLast ? rows.length - 1 : 0);
  const [current, setCurrent] = useState(0);
  const tabStop = Math.max(first, Math.min(current, end - 1));

  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows, or rows of another height, have another end
  useLayoutEffect(() => {
    if (newestLast) bringUp(rows.length - 1);
  }, [newestLast, rows.length, rowHeight]);

  const rowElement = (row: number) => frame.current?.querySelector<HTMLElement>(`[data-row="${row}"]`);

  const goTo = (row: number) => {
    const target = Math.max(0, Math.min(row, rows.length - 1));
    flushSync(() => {
      setCurrent(target);
      if (!rowElement(target)) bringUp(target);
    });
    rowElement(target)?.focus();
  };

  const pressKey = (event: KeyboardEvent<HTMLTableRowElement>, index: number, row: Row) => {
    if (event.target !== event.currentTarget) return;
    const page = Math.max(1, Math.floor((frame.current?.clientHeight ?? 0) / rowHeight) - 2);
    const targets: Record<string, number> = {
      ArrowDown: index + 1,
      ArrowUp: index - 1,
      PageDown: index + page,
      PageUp: index - page,
      Home: 0,
      End: rows.length - 1,
    };
    const target = targets[event.key];
    if (target !== undefined) goTo(target);
    else if (event.key === "Enter") onOpen?.(row);
    else return;
    event.preventDefault();
  };

  const press = (event: MouseEvent, row: Row) => {
    const onControl = event.target instanceof Element && event.target.closest("button, a, input, select, label");
    if (!onControl) onOpen?.(row);
  };

  return (
    <div ref={frame} className="card list-frame">
      <table
        aria-label={label}
        aria-rowcount={rows.length + 1}
        className="w-full table-fixed"
        style={{ minWidth: widthOf(columns) }}
      >
        <colgroup>
          {columns.map((column) => (
            <col key={column.key} className={lookOf(column)} style={{ width: shownWidth(column, columns) }} />
          ))}
        </colgroup>
        <thead>
          <tr>
            {columns.map((column) => (
              <Head key={column.key} column={column} />
            ))}
          </tr>
        </thead>
        <tbody>
          {first > 0 && <tr style={{ height: first * rowHeight }} />}
          {rows.slice(first, end).map((row, offset) => {
            const index = first + offset;
            const key = rowKey(row, index);
            const tone = rowTone?.(row);
            return (
              <tr
                key={key}
                data-row={index}
                aria-rowindex={index + 2}
                aria-current={key === chosen || undefined}
                className={classes(
                  "list-row",
                  onOpen && "cursor-pointer",
                  standsOut?.(row) && "list-row-apart",
                  tone && `tone tone-${tone} list-row-toned`,
                )}
                {...(onOpen && {
                  tabIndex: index === tabStop ? 0 : -1,
                  onFocus: () => setCurrent(index),
                  onClick: (event: MouseEvent) => press(event, row),
                  onKeyDown: (event: KeyboardEvent<HTMLTableRowElement>) => pressKey(event, index, row),
                })}
              >
                <Cells columns={columns} row={row} />
              </tr>
            );
          })}
          {end < rows.length && <tr style={{ height: (rows.length - end) * rowHeight }} />}
        </tbody>
      </table>
      {isEmpty && empty}
    </div>
  );
}

const lookOf = <Row,>({ key, isLeftOut }: FittingColumn<Row>) =>
  classes(key === "actions" && "list-actions", isLeftOut && "not-print:hidden");

const onScreen = <Row,>(columns: readonly FittingColumn<Row>[]) => columns.filter(({ isLeftOut }) => !isLeftOut);

/** What the columns need at least: in a narrow window the list scrolls sideways before their texts vanish. */
const widthOf = <Row,>(columns: readonly FittingColumn<Row>[]) =>
  `${onScreen(columns).reduce((sum, column) => sum + leastWidth(column), 0)}rem`;

/** Where the room is short, the columns that give share it with those without a width, by what each would like. */
function shownWidth<Row>({ width, gives }: Column<Row>, all: readonly FittingColumn<Row>[]): string | undefined {
  if (!width || !gives) return width;
  const columns = onScreen(all);
  const firm = columns.filter((column) => column.width && !column.gives).map((column) => column.width);
  const wishes = columns.filter((column) => !column.width || column.gives).map((column) => column.width ?? "13rem");
  const share = Number.parseFloat(width) / wishes.reduce((sum, wish) => sum + Number.parseFloat(wish), 0);
  return `max(${width} / 2, min(${width}, (100cqi - ${firm.join(" - ") || "0px"}) * ${share}))`;
}

/** While a list scrolls, the cells of the rows that stay are left alone, where its columns are the same ones. */
const Cells = memo(function Cells<Row>({ columns, row }: { columns: readonly FittingColumn<Row>[]; row: Row }) {
  return columns.map((column) => (
    <td
      key={column.key}
      className={classes(
        "list-cell",
        column.wrap ? "list-cell-wrap" : "truncate",
        column.right && "text-right",
        lookOf(column),
      )}
    >
      {column.cell(row)}
    </td>
  ));
}) as <Row>(props: { columns: readonly FittingColumn<Row>[]; row: Row }) => ReactNode;

function Head<Row>({ column }: { column: FittingColumn<Row> }) {
  const { title, hideTitle, head, right } = column;
  return (
    <th scope="col" className={classes("list-head sticky top-0 z-1", right && "text-right", lookOf(column))}>
      {head ?? (hideTitle ? <span className="sr-only">{title}</span> : title)}
    </th>
  );
}
