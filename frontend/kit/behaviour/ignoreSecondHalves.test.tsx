// @vitest-environment jsdom
import { Trash2 } from "lucide-react";
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import { IconButton } from "../IconButton";
import { ignoreSecondHalves } from "./ignoreSecondHalves";

// Checks the window listener that `ignoreSecondHalves` installs, first through React and then on
// plain elements. Each press carries a click count in `detail`, and the listener compares its
// target with that of the press before. The remover it returns goes to `onTestFinished`, so no
// listener reaches into the next test.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

function Rows() {
  const [rows, setRows] = useState(["Rent", "Tea", "Gas"]);
  // Keyed by name, "Tea" keeps its own element when "Rent" goes. With the index as key, React
  // would reuse the first button, and the second press would seem to hit the same target.
  return rows.map((row) => (
    <IconButton key={row} icon={Trash2} label={row} onClick={() => setRows(rows.filter((other) => other !== row))} />
  ));
}

test("a double click removes one row, and not the one that moves into its place", async () => {
  onTestFinished(ignoreSecondHalves());
  // It must hang in the document: a click in a detached tree never passes the window.
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(() => act(() => root.unmount()));
  await act(async () => root.render(<Rows />));
  const labels = () => [...page.querySelectorAll("button")].map(({ title }) => title);
  const pressFirst = (detail: number) =>
    act(async () => page.querySelector("button")?.dispatchEvent(new MouseEvent("click", { detail, bubbles: true })));

  await pressFirst(1);
  await pressFirst(2);
  expect(labels()).toEqual(["Tea", "Gas"]);
  await pressFirst(1);
  expect(labels()).toEqual(["Gas"]);
});

test("a double click acts on nothing that its first half has brought under the mouse", () => {
  onTestFinished(ignoreSecondHalves());
  document.body.innerHTML = `
    <button id="name"><b>Bilal</b></button>
    <label for="credit">Credit</label><input id="credit" type="checkbox">
    <button id="sell">Complete Sale</button>`;
  const find = <Kind extends Element>(selector: string) => document.querySelector(selector) as Kind;
  const credit = find<HTMLInputElement>("#credit");
  const pressed: string[] = [];
  for (const name of ["mousedown", "click"]) {
    find("#sell").addEventListener(name, () => pressed.push(name));
    find("#name").addEventListener(name, () => pressed.push(`${name} on the name`));
  }
  const press = (selector: string, detail: number, only = ["mousedown", "click"]) => {
    for (const name of only) {
      find(selector).dispatchEvent(new MouseEvent(name, { detail, bubbles: true, cancelable: true }));
    }
    // Hands over what was heard and empties the list, so each result covers one press.
    return pressed.splice(0);
  };

  press("#name b", 1);
  press("label", 2);
  expect(credit.checked).toBe(false);
  // The count runs on from 1 to 3 while the name is still what was meant, so both events stop at
  // the window.
  expect(press("#sell", 3)).toEqual([]);

  // Quick presses of the same one count, on its picture or its label as well.
  expect([...press("#name b", 1), ...press("#name", 2)]).toHaveLength(4);
  press("label", 1);
  press("#credit", 2);
  // Three toggles leave the box checked; with one of them swallowed it would end unchecked.
  press("label", 3);
  expect(credit.checked).toBe(true);

  // The first of them met a button that was still disabled.
  press("#name", 1);
  // A count of 3 straight after 1 is more than one step, so it begins a new press with this button
  // as its target.
  expect(press("#sell", 3)).toEqual(["mousedown", "click"]);
  // A menu's button keeps the mouse button's going down to itself.
  press("#name", 1, ["click"]);
  expect(press("#sell", 2)).toEqual([]);

  press("#name", 1);
  // A scripted click has a count of 0 and passes, though the name was pressed just before.
  find<HTMLElement>("#sell").click();
  expect(pressed).toEqual(["click"]);
});
