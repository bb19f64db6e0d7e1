// @vitest-environment jsdom
import { Trash2 } from "lucide-react";
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { IconButton } from "./IconButton";

// Renders three rows whose buttons each remove their own row, then presses whichever button is
// first and compares the titles left. The flag tells React that this environment supports `act`,
// without which it warns.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

function Rows() {
  const [rows, setRows] = useState(["Rent", "Tea", "Gas"]);
  return rows.map((row) => (
    <IconButton key={row} icon={Trash2} label={row} onClick={() => setRows(rows.filter((other) => other !== row))} />
  ));
}

test("a double click removes one row, and not the one that moves into its place", async () => {
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(() => act(() => root.unmount()));
  await act(async () => root.render(<Rows />));
  const labels = () => [...page.querySelectorAll("button")].map(({ title }) => title);
  // The button is looked up anew at each press, so a later press meets the row that has moved up.
  // `detail` carries the click count, and the event must bubble because React listens at its root.
  const pressFirst = (detail: number) =>
    act(async () => page.querySelector("button")?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));

  await pressFirst(1);
  await pressFirst(2);
  expect(labels()).toEqual(["Tea", "Gas"]);
  await pressFirst(1);
  expect(labels()).toEqual(["Gas"]);
});
