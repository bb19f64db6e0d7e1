// @vitest-environment jsdom
import { act, type ComponentType, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import "../../core/testing/renderHook";
import { choiceListPlace } from "./choiceListPlace";
import { nameOptions } from "./choices";
import { DateField } from "./DateField";
import { readDay } from "./dayText";
import { goToUnread, NumberBox } from "./NumberBox";
import { NumberField } from "./NumberField";
import { NumberInput } from "./NumberInput";
import { PausedFields } from "./PausedFields";
import { SearchField } from "./SearchField";
import { SearchSelect } from "./SearchSelect";
import { watchWholeFields } from "./selectWhole";

interface FieldProps {
  label: string;
  value: string;
  onChange(value: string): void;
}

/** Draws a field with its owner; `value` is what the owner holds. */
async function drawField(Field: ComponentType<FieldProps>, initial = "") {
  // One object for the whole test: `Owner` writes its state and its setter into it at each render,
  // so a test reads from `value` what the field has handed on so far. `field` is the drawn input
  // only after the first render, so read it from the result.
  const drawn = { value: initial, field: document.createElement("input"), set: (_value: string) => {} };
  const Owner = () => {
    const [value, setValue] = useState(initial);
    drawn.value = value;
    drawn.set = setValue;
    return <Field label="Field" value={value} onChange={setValue} />;
  };
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  // Unmounting empties the page, though its `div` stays in the document. Without it, tests that
  // search the whole document for an alert or an option could find those of an earlier test.
  onTestFinished(() => act(() => root.unmount()));
  await act(async () => root.render(<Owner />));
  drawn.field = page.querySelector("input") as HTMLInputElement;
  return drawn;
}

/**
 * The setter of the prototype, not the one React puts on the element to remember the last value.
 * Written by `field.value = text`, the text would already be known to React, and the `input` event
 * would call no `onChange`.
 */
const writeValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;

/**
 * Replaces the whole text in one event, as pasting over it does. To type key by key, a test passes
 * the shown text plus the next key. The focus comes first, since fields may behave differently
 * while somebody is in them.
 */
const type = (field: HTMLInputElement, text: string) =>
  act(async () => {
    field.focus();
    writeValue?.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });

test.each([
  [2, "1,250.50", "1250.50"],
  [2, "Rs. 1,200", "1200"],
  [2, "۱۲", "12"],
  [2, "۱٬۲۵۰٫۵", "1250.5"],
  [3, "12۔5", "12.5"],
  [0, "12,50,000", "1250000"],
  [3, "0,250", "0,250"],
  [2, ".5", "0.5"],
  [2, "1.", "1."],
  [3, "1.005", "1.005"],
  [2, "1 250", "1250"],
  [2, "50k", "50k"],
  [2, "10+1", "10+1"],
  [2, "5-3", "5-3"],
  [2, "Infinity", "7"],
  [2, "-5", "−5"],
  [2, "-Rs. 1,200", "−1200"],
  [3, "−", "−"],
  [2, "", ""],
] as const)("a number with %i decimals takes %j as %j", async (decimals, text, taken) => {
  // Starts from 7 so that a refused text can be told from an emptied field: "Infinity" leaves the
  // 7, while "" takes it away. The same `taken` is expected from the owner and from the input.
  const number = await drawField((props) => <NumberField {...props} decimals={decimals} />, "7");
  await type(number.field, text);
  expect([number.value, number.field.value]).toEqual([taken, taken]);
});

test.each([
  ["1e5", "Write it as one number, in digits alone."],
  ["0x10", "Write one number, such as 0.5."],
  ["10+1", "Write it as one number, in digits alone."],
  ["50k", "Write it as one number, in digits alone."],
  ["10 5", "Write it as one number, in digits alone."],
  ["2..5", "Write it as one number, in digits alone."],
  ["1.005", "Write 2 digits behind the point at most."],
  ["1/2", "Write one number, such as 0.5."],
  ["2,5", "Write it without a comma."],
])("%j, typed key by key as an amount, stays in view and is no number for whoever reads it", async (text, why) => {
  // The same text goes through an amount with its label and through a bare `NumberBox`. "1.005" is
  // tried in the first alone, where the message speaks of 2 digits behind the point.
  const fields = [await drawField(NumberField)];
  if (text !== "1.005") {
    fields.push(await drawField(({ value, onChange }) => <NumberBox value={value} onType={onChange} />));
  }
  for (const drawn of fields) {
    // Adds to what the field shows, not to the text typed so far: a field that rewrote itself on
    // the way, for example from "2," to "2", would end with another text than the one expected.
    for (const key of text) await type(drawn.field, drawn.field.value + key);
    // `Number.NaN` is what an owner gets who converts the value without checking it, so a mistake
    // can't be saved as some other amount.
    expect([drawn.field.value, Number(drawn.value), drawn.field.ariaInvalid]).toEqual([text, Number.NaN, "true"]);
    expect(goToUnread(drawn.field.parentElement)).toBe(true);
    // Taken back key by key, it is a number again.
    while (drawn.field.value.length > 1) await type(drawn.field, drawn.field.value.slice(0, -1));
    // One character is left, and each text of the table begins with a digit: "50k" ends as 5, and
    // "0x10" as 0. The mark of the mistake must be gone with it.
    expect([Number(drawn.value), drawn.field.ariaInvalid]).toEqual([Number(text[0]), null]);
    // Writes the mistake again, as the message is looked for after the loop, when the way back has
    // cleared it.
    await type(drawn.field, text);
  }
  expect(document.querySelector("[role=alert]")?.textContent).toBe(why);
});

test("a percentage can have its sign where one is meant, and an owner can read more than a number", async () => {
  // With `isPercent` the sign may stand on either side; it is dropped from the owner's value and
  // from the view.
  const tax = await drawField((props) => <NumberField {...props} isPercent />);
  for (const text of ["10%", "%10", "10"]) {
    await type(tax.field, text);
    expect([tax.value, tax.field.value, tax.field.ariaInvalid]).toEqual(["10", "10", null]);
  }
  // `isRead` accepts exactly "10+1". Typed with spaces, the owner still gets "10+1" while the
  // input keeps "10 + 1"; the unfinished "10+" is no number and not accepted either, so it is
  // marked.
  const packs = await drawField((props) => <NumberField {...props} isRead={(text) => text === "10+1"} />);
  await type(packs.field, "10+1");
  expect([packs.value, packs.field.ariaInvalid]).toEqual(["10+1", null]);
  await type(packs.field, "10 + 1");
  expect([packs.value, packs.field.value]).toEqual(["10+1", "10 + 1"]);
  await type(packs.field, "10+");
  expect(packs.field.ariaInvalid).toBe("true");
});

test("what is counted has no fraction, and says so instead of becoming ten times as much", async () => {
  // Starts with a stored value that is no number: it isn't marked before somebody types.
  const months = await drawField((props) => <NumberField {...props} decimals={0} />, "A-1");
  expect(months.field.ariaInvalid).toBeNull();
  // Without its point, 2.5 would become 25. It stays as typed instead, and the owner's value reads
  // as no number.
  await type(months.field, "2.5");
  expect([months.field.value, Number(months.value), months.field.ariaInvalid]).toEqual(["2.5", Number.NaN, "true"]);
});

test("a minus that is typed stays in view as a mistake and is no number; a stored one is no mistake", async () => {
  // The stored "-3" has a plain hyphen and counts as it is. Typing goes another way: the minus
  // stays in view, but the owner's value can't be converted to a number.
  const stock = await drawField((props) => <NumberField {...props} decimals={3} />, "-3");
  expect(stock.field.ariaInvalid).toBeNull();
  await type(stock.field, "-30");
  expect([Number(stock.value), stock.field.ariaInvalid]).toEqual([Number.NaN, "true"]);
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Write it without a minus sign.");
  await type(stock.field, "30");
  expect([stock.value, stock.field.ariaInvalid]).toEqual(["30", null]);
});

test("thousands can be parted by commas while they are typed", async () => {
  const amount = await drawField(NumberField);
  // Passes through texts such as "1,25", where the comma doesn't part thousands yet. Only the end
  // is checked: the owner has 1250000.5 without commas, and no mark is left over from the way.
  for (const key of "1,250,000.5") await type(amount.field, amount.field.value + key);
  expect([amount.value, amount.field.ariaInvalid]).toEqual(["1250000.5", null]);
});

test("10% is no amount in rupees, and stays in view until somebody writes one", async () => {
  const discount = await drawField(NumberField);
  // A bare box has no `Field` around it, so the label is given as `aria-label`. Neither box has
  // `isPercent`, without which the sign is a mistake and not dropped.
  const refund = await drawField(({ label, value, onChange }) => (
    <NumberBox aria-label={label} value={value} onType={onChange} />
  ));
  for (const box of [discount, refund]) {
    await type(box.field, "10%");
    expect([box.field.value, Number(box.value), box.field.ariaInvalid]).toEqual(["10%", Number.NaN, "true"]);
  }
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Write the amount, not a percentage.");
});

test("a 3* that was typed into an amount stays in view there, and says that the next article counts once", async () => {
  const card = await drawField(NumberField);
  // `isPercent` lets a percent sign pass but not the star, so the text must stay in this box too.
  const quantity = await drawField(({ label, value, onChange }) => (
    <NumberBox aria-label={label} isPercent value={value} onType={onChange} />
  ));
  for (const box of [card, quantity]) {
    await type(box.field, "20");
    // The keys land behind the 20 that is there already, which gives "203*". Read as 203, it would
    // be a quantity that nobody meant.
    for (const key of "3*") await type(box.field, box.field.value + key);
    expect([box.field.value, Number(box.value), box.field.ariaInvalid]).toEqual(["203*", Number.NaN, "true"]);
  }
  expect(document.querySelector("[role=alert]")?.textContent).toContain("The article scanned next has counted once.");
});

test("the next scan takes the place of the last one in a search", async () => {
  const search = await drawField(SearchField);
  await type(search.field, "8961014001230");
  // Puts the cursor behind the last of the 13 characters, with nothing marked, so the range from 0
  // to 13 can come from Enter alone. `SearchField` also asks that the input has the focus, which
  // `type` has given it.
  search.field.setSelectionRange(13, 13);
  await act(async () => search.field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true })));
  expect([search.field.selectionStart, search.field.selectionEnd]).toEqual([0, 13]);
});

test("typing replaces a number, however the cursor came into it", async () => {
  // `watchWholeFields` starts here and returns the function that ends it, which runs after the
  // test so that later tests aren't watched.
  onTestFinished(watchWholeFields());
  const { field } = await drawField(NumberField, "12");
  const selected = () => [field.selectionStart, field.selectionEnd];
  // Long enough for a selection that is made a moment after an event, which can't be seen in the
  // same step.
  const moment = () => new Promise((done) => setTimeout(done, 5));
  await act(async () => field.focus());
  expect(selected()).toEqual([0, 2]);
  // The first digit of the next number must not be lost to its second one.
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "1", bubbles: true }));
  // An event sent by a script types nothing and moves no cursor, so the test puts the cursor where
  // the digit would have left it. If the field were marked again now, the second digit would
  // replace the first.
  field.setSelectionRange(1, 1);
  await moment();
  expect(selected()).toEqual([1, 1]);

  await act(async () => field.click());
  expect(selected()).toEqual([0, 2]);
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "ArrowDown", bubbles: true }));
  field.setSelectionRange(2, 2);
  // The range is still 2 to 2 right after the key, and the marking follows later, so the test
  // polls for it.
  await expect.poll(selected).toEqual([0, 2]);

  // Right moves the cursor, unless the field steps its number by it.
  for (const [isStep, marked] of [
    [false, [1, 1]],
    [true, [0, 2]],
  ] as const) {
    const right = new KeyboardEvent("keydown", { key: "ArrowRight", bubbles: true, cancelable: true });
    // Stands for a field that uses the key itself: a cancelled key moves no cursor, so the number
    // is marked again. `once` takes the listener away after this one key.
    if (isStep) field.addEventListener("keydown", (event) => event.preventDefault(), { once: true });
    field.dispatchEvent(right);
    field.setSelectionRange(1, 1);
    // Waits a fixed time instead of polling: where the cursor may move, the range is 1 to 1 from
    // the start, and a poll would pass before a late marking could show.
    await moment();
    await moment();
    expect(selected()).toEqual(marked);
  }
});

test.each([
  ["5/1/2025", "2025-01-05", "2025-01-05"],
  ["05012025", "2025-01-05", "2025-01-05"],
  ["2025-01-05", "2025-01-05", "2025-01-05"],
  // It could go on as 2025.
  ["5-1-20", undefined, "2020-01-05"],
  ["31/02/2025", undefined, undefined],
  ["1/13/2025", undefined, undefined],
  ["5/1", undefined, undefined],
  ["5 Jan 2025", "2025-01-05", "2025-01-05"],
  ["Mar 5 2025", "2025-03-05", "2025-03-05"],
  ["5 Jaw 2025", undefined, undefined],
])("%j is the date %s while it is typed, and %s afterwards", (text, whileTyped, afterwards) => {
  // "5-1-20" differs between the two: while typed, the year could still grow to four digits, so it
  // gives nothing; once complete, 20 is filled up to 2020. "1/13/2025" fails in both, because the
  // day comes first and there is no month 13.
  expect([readDay(text, false), readDay(text, true)]).toEqual([whileTyped, afterwards]);
});

test.each([
  ["08/2026", "2026-08-31"],
  ["2/28", "2028-02-29"],
  ["May-28", "2028-05-31"],
  ["SEPT 2027", "2027-09-30"],
  ["13/2026", undefined],
])("on a package %j means %s", (text, date) => {
  // With `isExpiry` a month and a year are enough: "May-28" becomes "5/28", then 2028-05, then its
  // last day. "2/28" gives the 29th, as 2028 is a leap year. Without `isExpiry` the same texts
  // lack a day and mean no date.
  expect([readDay(text, true, true), readDay(text, true)]).toEqual([date, undefined]);
});

test("a date is shown day first, and what is no date stays to be put right", async () => {
  const date = await drawField(DateField, "2025-01-05");
  expect(date.field.value).toBe("05/01/2025");
  // The short year isn't complete while the field has the focus, so the owner keeps the earlier
  // date until the field is left.
  await type(date.field, "6/2/25");
  expect([date.value, date.field.value]).toEqual(["2025-01-05", "6/2/25"]);
  await act(async () => date.field.blur());
  expect([date.value, date.field.value]).toEqual(["2025-02-06", "06/02/2025"]);

  await type(date.field, "31/2/2025");
  // February has no 31st: the owner gets an empty value, not the date from before, while the text
  // stays in view and is marked.
  await act(async () => date.field.blur());
  expect([date.value, date.field.value, date.field.ariaInvalid]).toEqual(["", "31/2/2025", "true"]);
  // A new date from the owner replaces the wrong text and takes its mark away.
  await act(async () => date.set("2025-03-01"));
  expect([date.field.value, date.field.ariaInvalid]).toEqual(["01/03/2025", null]);
  await type(date.field, "");
  expect(date.value).toBe("");
});

async function press(field: HTMLInputElement, ...keys: string[]) {
  for (const key of keys) {
    const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
    // Each key has an `act` of its own, so the next one meets the state that the last one has
    // left. `cancelable` lets a handler's `preventDefault` take effect.
    await act(async () => field.dispatchEvent(event));
  }
}

/**
 * Looks through the whole document, as a list with `portal` is drawn outside of its field. An
 * empty result means a closed list or one where nothing fits.
 */
const shownChoices = () => [...document.querySelectorAll("[role=option]")].map((choice) => choice.textContent);

async function drawChoice(initial: string, more: { allowCustom?: boolean; portal?: boolean } = {}) {
  // An initial value that isn't among the three names is put before them, as "Caps" is; an empty
  // one adds nothing. The options are made once and don't follow the value.
  const options = nameOptions(["Fashion", "Shirts", "Shoes"], "No category", initial);
  return drawField(({ value, onChange }) => <SearchSelect {...{ value, onChange, options, ...more }} />, initial);
}

test("a scanned code chooses what has it, though no label shows it", async () => {
  // The codes come from the length of the names: 8967 for Panadol and 8966 for Brufen. A code must
  // be typed whole, and then its entry is the first of the list, which Enter takes.
  const options = ["Panadol", "Brufen"].map((label) => ({ value: label, label, code: `896${label.length}` }));
  const choice = await drawField((field) => <SearchSelect {...field} options={options} />);
  await type(choice.field, "8966");
  await press(choice.field, "Enter");
  expect(choice.value).toBe("Brufen");
});

test("Enter after a name that several share chooses none of them, until one is marked", async () => {
  const options = ["Lipton", "Tapal"].map((company) => {
    const label = `Madina · ${company}`;
    return { value: label, label, sharedName: "Madina" };
  });
  const choice = await drawField((field) => <SearchSelect {...field} options={options} allowCustom />);
  // The typed text is a shared name, so the active entry is -1 and Enter passes over it. With
  // `allowCustom` the text itself is already the value.
  await type(choice.field, "madina");
  await press(choice.field, "Enter");
  expect([choice.value, shownChoices()]).toEqual(["madina", ["Madina · Lipton", "Madina · Tapal"]]);
  // The first step down goes from -1 to 0, the second to 1, which is Tapal.
  await press(choice.field, "ArrowDown", "ArrowDown", "Enter");
  expect(choice.value).toBe("Madina · Tapal");
});

test("a name that no option has is offered as a new one, by the keyboard too", async () => {
  const added = vi.fn();
  const options = nameOptions(["Shirts", "Shoes", "چینی"], "No category");
  const choice = await drawField((field) => <SearchSelect {...field} options={options} onAdd={added} />);
  await type(choice.field, "shoes");
  expect(shownChoices()).toEqual(["Shoes"]);
  // From an Arabic keyboard.
  await type(choice.field, "چيني");
  expect(shownChoices()).toEqual(["چینی"]);
  // The name is trimmed before it is offered. "Sho" is a part of "Shoes" but not the same name, so
  // both are shown, and one step down leads to the new one.
  await type(choice.field, " Sho ");
  expect(shownChoices()).toEqual(["Shoes", 'Add "Sho"']);
  await press(choice.field, "ArrowDown", "Enter");
  // Nothing fits here, so the offer is the only entry and Enter takes it without a step.
  await type(choice.field, "Caps");
  await press(choice.field, "Enter");
  expect(added.mock.calls).toEqual([["Sho"], ["Caps"]]);
  // Adding calls `onAdd` and not `onChange`: the owner's value stays empty until the caller sets
  // it, and the list is closed.
  expect([choice.value, shownChoices()]).toEqual(["", []]);
});

test("a choice is found by typing, and the keyboard is enough", async () => {
  const choice = await drawChoice("Caps");
  expect([choice.field.value, shownChoices()]).toEqual(["Caps", []]);
  await press(choice.field, "ArrowDown");
  expect(shownChoices()).toEqual(["No category", "Caps", "Fashion", "Shirts", "Shoes"]);
  // While the list is open the text is empty, ready for a search, and the chosen label moves to
  // the placeholder.
  expect([choice.field.value, choice.field.placeholder]).toEqual(["", "Caps"]);

  await type(choice.field, "SH");
  // "Fashion" has "sh" inside and comes after the two that begin with it. "No category" is
  // missing, because an entry with an empty value fits no typed text.
  expect(shownChoices()).toEqual(["Shirts", "Shoes", "Fashion"]);
  await press(choice.field, "ArrowDown", "Enter");
  expect([choice.value, choice.field.value, shownChoices()]).toEqual(["Shoes", "Shoes", []]);

  await type(choice.field, "fa");
  await press(choice.field, "Escape");
  expect([choice.value, choice.field.value]).toEqual(["Shoes", "Shoes"]);
  await type(choice.field, "fa");
  // Without `allowCustom`, Tab takes the active entry, here the first that fits. The sent key
  // moves no focus, so the choice comes from the key and not from leaving the field.
  await press(choice.field, "Tab");
  expect(choice.value).toBe("Fashion");
  await type(choice.field, "zzz");
  expect(document.body.textContent).toContain("No match");
  // With no entry to take, Enter only closes the list, and the earlier choice stays.
  await press(choice.field, "Enter");
  expect(choice.value).toBe("Fashion");
});

test("where anything may stand, every typed letter does", async () => {
  const choice = await drawChoice("", { allowCustom: true, portal: true });
  await type(choice.field, "sh");
  // Three entries hold "sh", so Tab can't tell which is meant and leaves the text as the value.
  // Further down, "fas" fits Fashion alone, and Tab chooses it.
  await press(choice.field, "Tab");
  await act(async () => choice.field.blur());
  expect([choice.value, choice.field.value]).toEqual(["sh", "sh"]);
  // Opened again, the list still searches for "sh", since that text has chosen nothing.
  await press(choice.field, "ArrowDown");
  expect([choice.field.value, shownChoices()]).toEqual(["sh", ["Shirts", "Shoes", "Fashion"]]);
  await type(choice.field, "fas");
  await press(choice.field, "Tab");
  expect(choice.value).toBe("Fashion");
  await type(choice.field, "shi");
  await press(choice.field, "Enter");
  expect(choice.value).toBe("Shirts");
  // Shirts is chosen now, so Enter opens the list without a search: the three names and "No
  // category".
  await press(choice.field, "Enter");
  expect(shownChoices()).toHaveLength(4);
  await act(async () => window.dispatchEvent(new Event("resize")));
  expect(shownChoices()).toEqual([]);
});

test.each([
  [500, 540, 640, { bottom: 144, maxHeight: 240 }],
  [50, 90, 190, { top: 94, maxHeight: 88 }],
  [100, 140, 640, { top: 144, maxHeight: 240 }],
])("the list of a box from %i to %i in a window of %i", (top, bottom, windowHeight, place) => {
  // First row: 100 are left below and 500 above, so the list goes up, with 640 - 500 + 4 = 144
  // from the bottom. Second: 100 below is little, but 50 above is less, so it stays under the box
  // with 100 - 12 = 88 of height. Third: 500 below is plenty, and the height stops at 240.
  expect(choiceListPlace({ left: 10, width: 200, top, bottom }, windowHeight)).toEqual({
    left: 10,
    width: 200,
    ...place,
  });
});

test("a number is handed on while it is typed and stays as typed until the box is left", async () => {
  const number = await drawField(
    ({ value, onChange }) => (
      <NumberInput
        value={value === "" ? null : Number(value)}
        emptyValue={1}
        limit={(typed) => Math.min(typed, 9)}
        onValueChange={(next) => onChange(String(next))}
      />
    ),
    "",
  );
  const steps = [];
  for (const text of ["1.50", "", "12"]) {
    await type(number.field, text);
    steps.push([number.value, number.field.value]);
  }
  // "1.50" counts as 1.5 but keeps its zero in view. The emptied box hands on its `emptyValue` of
  // 1 and still looks empty. 12 goes over the limit, and there the box itself is rewritten to 9.
  expect(steps).toEqual([
    ["1.5", "1.50"],
    ["1", ""],
    ["9", "9"],
  ]);
  await type(number.field, "2.50");
  // Leaving the box ends what was typed: it then shows the number that counts, 2.5 without the
  // zero, or 1 in place of nothing.
  await act(async () => number.field.blur());
  expect(number.field.value).toBe("2.5");
  await type(number.field, "");
  await act(async () => number.field.blur());
  expect([number.value, number.field.value]).toEqual(["1", "1"]);
  await act(async () => number.set("7"));
  expect(number.field.value).toBe("7");
});

test.each([
  [0, "0", "−35"],
  [undefined, "-35", "-35"],
])("with a least of %s, -35 in a number box is never 35, nor forgotten", async (min, taken, shown) => {
  const number = await drawField(
    ({ value, onChange }) => (
      <NumberInput min={min} value={Number(value)} onValueChange={(next) => onChange(String(next))} />
    ),
    "2",
  );
  for (const text of ["-3", "-35"]) await type(number.field, text);
  await act(async () => number.field.blur());
  // With a least of 0 the owner has 0 while the box keeps the −35, and `goToUnread` reports it.
  // Without a least, -35 is an ordinary number and there is nothing to report.
  expect([number.value, number.field.value, goToUnread(number.field.parentElement)]).toEqual([taken, shown, min === 0]);
  // Stepped on by its owner, it shows what counts.
  await type(number.field, "-3");
  await act(async () => number.set("1"));
  expect(number.field.value).toBe("1");
});

test("where only whole ones are taken, a part of one stays in view while it is typed, and 0.25 never becomes 5", async () => {
  // Rounding down and rounding to the nearest differ for 2.55, which counts as 2 or as 3; the box
  // must keep the typed text in both cases.
  for (const limit of [Math.floor, Math.round]) {
    const number = await drawField(
      ({ value, onChange }) => (
        <NumberInput limit={limit} value={Number(value)} onValueChange={(next) => onChange(String(next))} />
      ),
      "1",
    );
    for (const text of ["", "0.25", "2.55"]) {
      if (text === "") await type(number.field, text);
      else for (const key of text) await type(number.field, number.field.value + key);
      expect([number.value, number.field.value]).toEqual([String(limit(Number(text))), text]);
      // The keys are added to what is shown, so the box is emptied before the next text.
      if (text) await type(number.field, "");
    }
    // Stepped from two to three, it doesn't go on showing 2.55.
    await type(number.field, "2.55");
    await act(async () => number.set(String(limit(2.55) + 1)));
    expect(number.field.value).toBe(String(limit(2.55) + 1));
    await type(number.field, "2.6");
    // Once the box is left, the whole number takes the place of 2.6: 2 when rounded down, 3 when
    // rounded to the nearest.
    await act(async () => number.field.blur());
    expect(number.field.value).toBe(String(limit(2.6)));
  }
});

test("2,5 in a number box is no number, stays in view, and is neither stepped nor left", async () => {
  const number = await drawField(
    ({ value, onChange }) => (
      <NumberInput min={0} max={4} value={Number(value)} onValueChange={(next) => onChange(String(next))} />
    ),
    "1",
  );
  const shown = () => [number.value, number.field.value, number.field.ariaInvalid, shownAlert()];
  // May stand below `shown`, which reads it only when it is called.
  const shownAlert = () => document.querySelector("[role=alert]")?.textContent;
  await type(number.field, "2,5");
  // A step would have to start from some number, and "2,5" is none: neither the arrow nor leaving
  // the box may replace the text, while the owner has 0.
  await press(number.field, "ArrowUp");
  await act(async () => number.field.blur());
  expect(shown()).toEqual(["0", "2,5", "true", "Write it without a comma."]);
  await type(number.field, "۲٫۵");
  expect(shown()).toEqual(["2.5", "2.5", null, undefined]);
  // Two steps up from 2.5 end at 4, the most that `max` allows, and one step down gives 3.
  await press(number.field, "ArrowUp", "ArrowUp");
  expect(number.value).toBe("4");
  await press(number.field, "ArrowDown");
  expect(shown()).toEqual(["3", "3", null, undefined]);
  await type(number.field, "3x");
  expect(shown()).toEqual(["0", "3x", "true", "Write it as one number, in digits alone."]);
});

test("who typed before a pause goes on in the same field", async () => {
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => act(() => root.unmount()));
  const draw = (disabled: boolean) =>
    act(async () =>
      root.render(
        <PausedFields disabled={disabled}>
          <input />
          <input name="typed" />
        </PausedFields>,
      ),
    );
  await draw(false);
  // The second of two inputs, so that a focus which simply went to the first would fail. React
  // keeps the same element through the later draws, so it can be compared at the end.
  const field = document.querySelector<HTMLInputElement>("input[name=typed]");
  field?.focus();
  await draw(true);
  // Browsers do this by themselves.
  field?.blur();
  await draw(false);
  // The focus returns by a timer of 50 ms after the fields can be used again, so it isn't there
  // yet when `draw` is done.
  await expect.poll(() => document.activeElement).toBe(field);
});
