// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { renderHook } from "../../core/testing/renderHook";
import { DataTable } from "./DataTable";
import { dateInRange, presetDays, useDateRange } from "./dateRange";
import { usePagination } from "./pagination";

/**
 * The mocked hook reads this at each call, so a test moves the day by assigning it, but a hook
 * sees that only at its next render.
 */
let businessDay = "2025-03-10";
vi.mock("../../core/providers/businessDayClient", () => ({ useBusinessDay: () => businessDay }));

// Weeks start on Sunday: Monday the 10th goes back to the 9th, a Sunday is its own start, and
// Saturday 1 March reaches into February.
test.each([
  ["today", "2025-03-10", "2025-03-10", "2025-03-10"],
  ["week", "2025-03-10", "2025-03-09", "2025-03-10"],
  ["week", "2025-03-09", "2025-03-09", "2025-03-09"],
  ["week", "2025-03-01", "2025-02-23", "2025-03-01"],
  ["month", "2025-03-01", "2025-03-01", "2025-03-01"],
  ["all", "2025-03-10", "", ""],
] as const)("%s on %s is from %s to %s", (preset, today, from, to) => {
  expect(presetDays(preset, today)).toEqual({ from, to });
});

test("whole days belong to a range", () => {
  // These two moments lie a minute apart around midnight at +05:00, so the results depend on
  // `localDay` placing the change of day there.
  expect(dateInRange("2025-03-10T23:59:00+05:00", "", "2025-03-10")).toBe(true);
  expect(dateInRange("2025-03-11T00:00:00+05:00", "", "2025-03-10")).toBe(false);
  expect(dateInRange("2025-03-10", "2025-03-10", "")).toBe(true);
  // An unreadable value fails once a side is set; with both sides open it is never looked at.
  expect(dateInRange("no date", "", "2025-03-10")).toBe(false);
  expect(dateInRange("no date", "", "")).toBe(true);
});

test("a preset follows the business day, typed days stay", async () => {
  const range = await renderHook(() => useDateRange("today"));
  businessDay = "2025-03-11";
  // This press renders the hook with the new day. Without it, the press on "month" would still
  // store the 10th as the end for typed days.
  await act(async () => range.current.setPreset("today"));
  await act(async () => range.current.setPreset("month"));
  expect(range.current).toMatchObject({ preset: "month", from: "2025-03-01", to: "2025-03-11" });
  await act(async () => range.current.setFrom("2025-03-05"));
  // `setFrom` replaces only `from`, so `to` keeps the 11th that the press on "month" stored.
  businessDay = "2025-03-12";
  await act(async () => range.current.setFrom("2025-03-06"));
  expect(range.current).toMatchObject({ preset: "custom", from: "2025-03-06", to: "2025-03-11" });
});

test("a list that shrinks shows its last page, and the asked one again later", async () => {
  let items = Array.from({ length: 53 }, (_, index) => index + 1);
  const paging = await renderHook(() => usePagination(items, 25));
  await act(async () => paging.current.setPage(3));
  expect(paging.current).toMatchObject({ page: 3, pageCount: 3, pageItems: [51, 52, 53] });
  const all = items;
  items = [];
  // Asking for another page than 3 makes React render again, and so notice the emptied list; the 4
  // is then capped to page 1.
  await act(async () => paging.current.setPage(4));
  expect(paging.current).toMatchObject({ page: 1, pageCount: 1, pageItems: [] });
  items = all;
  await act(async () => paging.current.setPage(3));
  expect(paging.current.page).toBe(3);
});

test("a long list renders what is visible, and its rows are walked and opened with the keyboard", async () => {
  vi.stubGlobal(
    "ResizeObserver",
    class {
      observe() {}
      disconnect() {}
    },
  );
  const main = document.body.appendChild(document.createElement("main"));
  const root = createRoot(main);
  onTestFinished(() => act(() => root.unmount()));
  const rows = Array.from({ length: 5_000 }, (_, id) => ({ id }));
  const open = vi.fn();
  const columns = [
    { key: "id", title: "Number", cell: ({ id }: { id: number }) => <button type="button">{id}</button> },
  ];
  await act(async () =>
    root.render(
      <DataTable label="Bills" columns={columns} rows={rows} rowKey={({ id }) => id} onOpen={open} empty="" />,
    ),
  );
  // jsdom lays nothing out, so `useVisibleRows` falls back to rows 48 high and arrives at 60 of
  // them.
  expect(main.querySelectorAll("[data-row]").length).toBeLessThan(100);

  const press = (key: string) =>
    act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));
  await act(async () => main.querySelector<HTMLElement>('[data-row][tabindex="0"]')?.focus());
  // Focus goes from row 0 to 1, to 4999, then up to 4998, which Enter opens.
  for (const key of ["ArrowDown", "End", "ArrowUp", "Enter"]) await press(key);
  expect(open.mock.calls).toEqual([[{ id: 4_998 }]]);
  // A click on a button within the row must not open the record a second time.
  await act(async () => document.activeElement?.querySelector("button")?.click());
  expect(open).toHaveBeenCalledOnce();
});
