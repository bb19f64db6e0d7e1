// @vitest-environment jsdom
import { User } from "lucide-react";
import { act, type ReactNode, useState } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { WorkTabActivity } from "../behaviour/workTabActive";
import { ConfirmationCard } from "./ConfirmationCard";
import { FloatingPanel } from "./FloatingPanel";
import { FormPopup } from "./FormPopup";
import { panelPlace } from "./panelPlace";
import { UnsavedChangesDialog } from "./UnsavedChangesDialog";
import { OWN_ESCAPE, usePopupEscape } from "./usePopupEscape";

// React warns about updates wrapped in `act` unless this global flag is set.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

// jsdom answers `getClientRects` with an empty list, by which `topmostCloseButton` would skip the
// buttons and Escape would close nothing.
beforeEach(() => {
  // The test's page has no layout: everything in it counts as drawn.
  vi.spyOn(Element.prototype, "getClientRects").mockReturnValue([{}] as unknown as DOMRectList);
  // jsdom has no `ResizeObserver`, and making one would throw. This one never reports a size.
  vi.stubGlobal(
    "ResizeObserver",
    class {
      observe() {}
      disconnect() {}
    },
  );
  // `layerOf` compares computed z-index values, which jsdom works out from this sheet: the panel's
  // class ranks at 1000, the overlay's at 50.
  document.head.innerHTML = "<style>.popup-overlay { z-index: 50 } .floating-panel { z-index: 1000 }</style>";
  document.body.innerHTML = "<main></main>";
});

async function draw(screen: ReactNode) {
  const root = createRoot(document.querySelector("main") as HTMLElement);
  // Unmounting runs the clean-ups of the effects. `usePopupEscape` listens on the window, which a
  // new body doesn't reset.
  onTestFinished(() => act(() => root.unmount()));
  // The awaited `act` also runs the effects, so the Escape listener is in place before the first
  // key.
  await act(async () => root.render(screen));
}

const press = (key: string, more?: KeyboardEventInit) =>
  act(async () => {
    // A key goes to whatever has the focus, as from a real keyboard, so `closest` in
    // `closeTopmostPopup` sees the right field. It must be cancelable, or `preventDefault` would
    // leave no trace.
    const target = document.activeElement ?? document.body;
    target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more }));
  });

/**
 * `includes` is the array's here, so the name has to be the whole label or the whole text: "Save
 * changes" finds nothing. Without a match the answer is undefined.
 */
const button = (name: string) =>
  [...document.querySelectorAll("button")].find((each) => [each.ariaLabel, each.textContent].includes(name));

/**
 * A disabled button ignores `click()`, and a missing one is passed over silently, so a test has to
 * check the outcome.
 */
const click = (name: string) => act(async () => button(name)?.click());
/**
 * The titles come in document order, which need not be the order in which the popups are stacked.
 */
const openPopups = () => [...document.querySelectorAll(".popup-title")].map(({ textContent }) => textContent);

/** A form with a menu in it, a question over it, and another form that was there before. */
function Shop({ busy = false }) {
  const [open, setOpen] = useState(["Earlier", "Form", "Question", "Menu"]);
  // Filtering by name makes a second close of the same popup harmless.
  const close = (name: string) => () => setOpen((names) => names.filter((each) => each !== name));
  usePopupEscape();
  return (
    <>
      {["Earlier", "Form"].map(
        (name) =>
          open.includes(name) && (
            <FormPopup key={name} icon={User} title={name} footer={null} onClose={close(name)}>
              {name === "Form" && (
                <div>
                  <button type="button">Actions</button>
                  {open.includes("Menu") && (
                    <FloatingPanel onClose={close("Menu")}>
                      <b className="popup-title">Menu</b>
                    </FloatingPanel>
                  )}
                </div>
              )}
            </FormPopup>
          ),
      )}
      {open.includes("Question") && <ConfirmationCard title="Question" busy={busy} onCancel={close("Question")} />}
    </>
  );
}

test("Escape closes one thing at a time, the topmost first", async () => {
  await draw(<Shop />);
  expect(openPopups()).toEqual(["Earlier", "Form", "Menu", "Question"]);
  await press("Escape");
  expect(openPopups()).toEqual(["Earlier", "Form", "Menu"]);
  // A held key sends repeats, and `closeTopmostPopup` ignores those: one long press must not clear
  // the whole stack.
  await press("Escape", { repeat: true });
  expect(openPopups()).toHaveLength(3);
  await press("Escape");
  expect(openPopups()).toEqual(["Earlier", "Form"]);
  expect(document.activeElement).toBe(button("Actions"));
  // Form and Earlier are the same component. Between close buttons on an equal layer, the `>=` in
  // `topmostCloseButton` picks the one later in the document.
  await press("Escape");
  expect(openPopups()).toEqual(["Earlier"]);
  await press("Escape");
  expect(openPopups()).toEqual([]);
});

/** Its work is done once, and its field is emptied before the popup closes. */
function Errand() {
  const [isOpen, setOpen] = useState(false);
  // Emptying this text has two effects: the field loses its `OWN_ESCAPE` mark, and the Begin
  // button becomes disabled.
  const [text, setText] = useState("rice");
  usePopupEscape();
  return (
    <div className="page">
      <input aria-label="Search" />
      <button type="button" disabled={text === ""} onClick={() => setOpen(true)}>
        Begin
      </button>
      {isOpen && (
        <FormPopup icon={User} title="Errand" footer={null} onClose={() => setOpen(false)}>
          <input
            value={text}
            onChange={() => undefined}
            onKeyDown={({ key }) => key === "Escape" && setText("")}
            {...(text && { [OWN_ESCAPE]: true })}
          />
        </FormPopup>
      )}
    </div>
  );
}

test("a field may take Escape first, and a button that is disabled by then doesn't take the focus with it", async () => {
  await draw(<Errand />);
  // `click()` doesn't move the focus, so it is set by hand. Otherwise there would be no button to
  // go back to.
  button("Begin")?.focus();
  await click("Begin");
  // The field still carries its mark, so the window listener steps aside and the field's own
  // handler empties it. The next Escape finds no mark and closes the popup.
  await press("Escape");
  expect(openPopups()).toEqual(["Errand"]);
  await press("Escape");
  expect(openPopups()).toEqual([]);
  // Begin is disabled by now and stands in no `data-row`, so `wayBack` is left with the first
  // input of the page.
  expect(document.activeElement?.ariaLabel).toBe("Search");
});

/** Asks before it takes somebody out, and whatever closes the question does so. */
function List() {
  const [names, setNames] = useState(["Ali", "Bilal", "Sana"]);
  const [asked, ask] = useState<string>();
  const remove = () => {
    // The rows left over are numbered anew, so the one after the deleted record takes over its
    // number. `wayBack` relies on that.
    setNames(names.filter((name) => name !== asked));
    ask(undefined);
  };
  return (
    <div className="page">
      <input aria-label="Search" />
      <table>
        <tbody>
          {names.map((name, place) => (
            <tr key={name} data-row={place}>
              <td>
                <button type="button">{`Open ${name}`}</button>
                <button type="button" onClick={() => ask(name)}>{`Delete ${name}`}</button>
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      {asked && <ConfirmationCard title="Delete?" onCancel={remove} />}
    </div>
  );
}

test("after a record was deleted, the next one has the focus, and at last the search", async () => {
  await draw(<List />);
  // An input has an empty `textContent`, hence `||` and not `??` to reach its label.
  const focused = () => document.activeElement?.textContent || document.activeElement?.ariaLabel;
  const went: unknown[] = [];
  for (const name of ["Bilal", "Sana", "Ali"]) {
    button(`Delete ${name}`)?.focus();
    await click(`Delete ${name}`);
    await press("Escape");
    // The focus may come back only after the key was handled, so this waits until it has left the
    // body.
    await expect.poll(() => document.activeElement).not.toBe(document.body);
    went.push(focused());
  }
  // Bilal was row 1, and Sana is row 1 afterwards, so her second button gets the focus. When Sana
  // goes, no row from 1 on is left and the last one, Ali, is taken. Without rows it is the search
  // field.
  expect(went).toEqual(["Delete Sana", "Delete Ali", "Search"]);
});

// `topmostCloseButton` passes over disabled buttons and can so settle on one further down.
// `isCovered` then has to stop the press.
test("nothing beneath a busy question closes", async () => {
  await draw(<Shop busy />);
  await press("Escape");
  expect(openPopups()).toEqual(["Earlier", "Form", "Menu", "Question"]);
});

test("a question stands back with its work tab", async () => {
  const card = <ConfirmationCard title="Question" onCancel={() => undefined} />;
  await draw(<WorkTabActivity value={false}>{card}</WorkTabActivity>);
  // The title would be counted even if it were only hidden, so the card must not be drawn at all.
  expect(openPopups()).toEqual([]);
});

test("unsaved work is saved once, and asked about until that worked", async () => {
  let finish = (_saved: boolean) => {};
  // The promise stays open until `finish` is called, which holds the dialog in its saving state
  // for the steps between.
  const save = vi.fn(() => new Promise<boolean>((resolve) => (finish = resolve)));
  const stay = vi.fn();
  await draw(<UnsavedChangesDialog open onSave={save} onDiscard={() => undefined} onCancel={stay} />);
  // Enter behind the Escape that has opened it neither saves nor loses anything.
  expect(document.activeElement).toBe(button("Cancel and stay on this page"));
  await click("Save changes and continue");
  // `underWay` is a ref, so it turns a second call away even before the disabled state has been
  // drawn.
  await click("Save changes and continue");
  await press("Escape");
  expect(save).toHaveBeenCalledOnce();
  expect(stay).not.toHaveBeenCalled();
  expect(button("Discard changes and leave")?.disabled).toBe(true);
  // `Question` ignores what the save resolves to. It only ends the saving state, and closing is
  // left to the caller, so the dialog is still there after false.
  await act(async () => finish(false));
  expect(document.activeElement).toBe(button("Cancel and stay on this page"));
  await press("Escape");
  expect(stay).toHaveBeenCalledOnce();
});

test("a key that is still held down doesn't answer the question that it has opened", async () => {
  await draw(<UnsavedChangesDialog open onSave={vi.fn()} onDiscard={vi.fn()} onCancel={vi.fn()} />);
  const isTaken = (repeat: boolean) => {
    const event = new KeyboardEvent("keydown", { key: "Enter", repeat, bubbles: true, cancelable: true });
    // `dispatchEvent` answers false when a listener has prevented the default, so the negation
    // means that the key was taken. A fresh Enter has to get through to the focused button.
    return !document.activeElement?.dispatchEvent(event);
  };
  expect([isTaken(true), isTaken(false)]).toEqual([true, false]);
});

test("work that cannot be saved can be kept or discarded", async () => {
  await draw(<UnsavedChangesDialog open onDiscard={() => undefined} onCancel={() => undefined} />);
  expect(button("Save changes and continue")).toBeUndefined();
  expect(document.activeElement).toBe(button("Cancel and stay on this page"));
});

test("a panel hangs below its anchor, above it near the bottom, and never leaves the window", () => {
  const view = { width: 1000, height: 700 };
  const panel = { width: 300, height: 200 };
  // An anchor 100 wide and 30 high.
  const at = (left: number, top: number) => ({ left, right: left + 100, top, bottom: top + 30, width: 100 });
  const place = (anchor: ReturnType<typeof at>, more = {}) =>
    panelPlace(anchor, panel, view, { align: "left", stretch: false, ...more });

  // 100 + 30 and the gap of 6 make 136. The panel ends at 336, well above the limit of 692.
  expect(place(at(50, 100))).toMatchObject({ left: 50, top: 136, width: 300, height: 200 });
  // Below, it would reach from 636 to 836, past 692, so it goes above: 600 - 200 - 6 = 394.
  expect(place(at(50, 600))).toMatchObject({ left: 50, top: 394 });
  // The right margin allows at most 1000 - 300 - 8 = 692.
  expect(place(at(850, 100))).toMatchObject({ left: 692 });
  // Aligned to the right edge it would begin at 150 - 300 = -150, so the margin of 8 holds it.
  expect(place(at(50, 100), { align: "right" })).toMatchObject({ left: 8 });
  expect(place(at(50, 100), { stretch: true, maxHeight: 120 })).toMatchObject({ width: 100, height: 120 });
});

test.each([FormPopup, ConfirmationCard])(
  "a press beside it closes a popup, but not the double click that opened it",
  async (Popup) => {
    const close = vi.fn();
    // The two popups name their closing callback differently. Each gets both names, so one test
    // serves for both.
    await draw(<Popup icon={User} title="Order" footer={null} dismissOnOverlay onClose={close} onCancel={close} />);
    const pressBeside = async (detail: number) => {
      // `detail` is the click count, by which `isPressBeside` knows the second half of a double
      // click.
      const press = new MouseEvent("mousedown", { detail, bubbles: true, cancelable: true });
      await act(async () => document.querySelector(".popup-overlay")?.dispatchEvent(press));
      // Its default would take the keyboard out of the popup.
      expect(press.defaultPrevented).toBe(true);
    };
    await pressBeside(2);
    expect(close).not.toHaveBeenCalled();
    await pressBeside(1);
    expect(close).toHaveBeenCalledOnce();
  },
);
