/** With Ctrl or the command key: what edits a text stays the browser's. With Shift some of them mean something else. */
const EDITING = /^(?:[acvxyz]|Arrow\w+|Backspace|Delete|Insert|Home|End|Enter|Control|Meta|Shift|Alt)$/i;
const NOT_WITH_SHIFT = /^(?:[acxy]|Delete)$/i;

/** With Alt: what belongs to the system, opens a choice list, or writes a character by its number. */
const WITH_ALT = /^(?:F4| |Tab|Alt|ArrowUp|ArrowDown|\d)$/;

/** Keys that browsers have a use for by themselves. */
const ALONE = /^(?:F\d+|Browser\w+|Launch\w+|Zoom\w+|Print|Find|Help|Open|Save|Close|New|ContextMenu)$/;

/** Whether the browser that draws the window would do something of its own with a key: reload, go back, print, zoom. */
function isBrowserKey(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  // AltGr writes characters; some systems report it as Ctrl and Alt.
  if (event.getModifierState("AltGraph") || (ctrlKey && altKey && key.length === 1)) return false;
  if (ctrlKey || metaKey) return !EDITING.test(key) || (shiftKey && NOT_WITH_SHIFT.test(key));
  if (altKey) return !WITH_ALT.test(key);
  return ALONE.test(key) || (shiftKey && key === "Escape");
}

/**
 * Gives every key to the shop: what the browser would do with it doesn't happen. The screens still tell each other with
 * `preventDefault` that a key has been used.
 */
function holdBack(event: KeyboardEvent): void {
  event.preventDefault();
  let isUsed = false;
  Object.defineProperties(event, {
    preventDefault: {
      value() {
        isUsed = true;
      },
    },
    defaultPrevented: { get: () => isUsed },
  });
}

const pressKey = (event: KeyboardEvent) => isBrowserKey(event) && holdBack(event);
const turnWheel = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
/** The menu has reload and back in it; in a field it cuts and pastes. */
const openMenu = (event: MouseEvent) => {
  const isText = event.target instanceof Element && event.target.closest("input, textarea, [contenteditable]");
  if (!isText && !getSelection()?.toString()) event.preventDefault();
};

/** Once the field with the cursor has nothing to undo, the browser goes on with another one, which nobody looks at. */
const undo = (event: InputEvent) => {
  if (event.inputType.startsWith("history") && event.target !== document.activeElement) event.preventDefault();
};

/** Makes the window a program instead of a browser. Comes before every other listener of the page. */
export function takeKeysFromBrowser(): void {
  window.addEventListener("keydown", pressKey, { capture: true });
  window.addEventListener("wheel", turnWheel, { capture: true, passive: false });
  window.addEventListener("contextmenu", openMenu, { capture: true });
  window.addEventListener("beforeinput", undo, { capture: true });
}
