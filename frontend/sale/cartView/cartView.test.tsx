// @vitest-environment jsdom
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import { setLineQty, stepLine } from "../cart/lines";
import { PosCartContext } from "../draft/PosCartContext";
import { type SaleScreen, SaleScreenContext } from "../draft/SaleScreenContext";
import { steppedQuantity } from "./CartQuantityInput";
import { CartView } from "./CartView";

/**
 * The name doubles as cartId, which is why tests can look lines up by name; two lines of one name
 * need a cartId of their own. The defaults of 7 in stock and a price of 100 stand behind the
 * totals and caps expected below.
 */
const line = (name: string, more: Partial<CartLine> = {}): CartLine => ({
  cartId: name,
  productId: 1,
  name,
  sku: `sku-${name}`,
  quantity: 2,
  stock: 7,
  originalPrice: 100,
  price: 100,
  ...more,
});

beforeEach(() => {
  Element.prototype.scrollIntoView = () => undefined;
});

interface ScreenProps {
  first: readonly CartLine[];
  screen: SaleScreen;
  trade(): void;
  changed(cart: readonly CartLine[]): void;
}

function Screen({ first, screen, trade, changed }: ScreenProps) {
  const [cart, setCart] = useState(first);
  const [selectedId, select] = useState("");
  // Hands the new cart back as well as storing it, because setQty must answer at once with the
  // quantity that was really set, which the state shows only after the next render.
  const change = (next: readonly CartLine[]) => {
    setCart(next);
    changed(next);
    return next;
  };
  return (
    <SaleScreenContext value={screen}>
      <PosCartContext value={{ selectedId, select, trade }}>
        <CartView
          cart={cart}
          removeItem={(id) => change(cart.filter((each) => each.cartId !== id))}
          updateQty={(id, step) => change(stepLine(cart, id, step))}
          setQty={(id, typed) => change(setLineQty(cart, id, typed)).find((each) => each.cartId === id)?.quantity ?? 1}
        />
      </PosCartContext>
    </SaleScreenContext>
  );
}

/**
 * Renders the cart in a page attached to the document: focus works only on attached elements, and
 * the cart's key helpers search the whole document. For the same reason the page is removed when
 * the test ends, or its lines would be found by the next one. What a test wants stored is passed
 * to openRealShop before the first render.
 */
async function openCart(lines: CartLine[], stored = {}) {
  await openRealShop(stored);
  const trade = vi.fn();
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  const focusSearch = vi.fn();
  const permissions = { canEditCart: true, canApplyTradeDiscount: true };
  // Holds only the two fields these tests need. The cast hides that from the type checker, so a
  // component that starts reading another field of the screen finds undefined here.
  const screen = { permissions, focusSearch } as unknown as SaleScreen;
  let cart: readonly CartLine[] = lines;
  const changed = (next: readonly CartLine[]) => {
    cart = next;
  };
  const drafts = new DraftStore();
  await act(async () =>
    root.render(
      <AttributesProvider>
        <ProductsProvider>
          <TabDrafts value={drafts}>
            <Screen {...{ first: lines, screen, trade, changed }} />
          </TabDrafts>
        </ProductsProvider>
      </AttributesProvider>,
    ),
  );

  /** Presses keys one after another, such as "Shift+Tab"; answers where the focus is at once, for the next key. */
  const press = async (...keys: string[]) => {
    for (const combination of keys) {
      // The key is the last part and the rest are modifiers: "Ctrl+ArrowDown" becomes the key
      // ArrowDown with ctrlKey true.
      const [key, ...modifiers] = combination.split("+").reverse();
      const held = Object.fromEntries(modifiers.map((name) => [`${name.toLowerCase()}Key`, true]));
      const pressed = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...held });
      // Looks up the focused element anew for each key, and act applies the updates before the
      // next one, so a sequence follows the focus as it moves.
      act(() => void document.activeElement?.dispatchEvent(pressed));
    }
    return document.activeElement?.getAttribute("aria-label");
  };
  const type = (text: string) =>
    act(async () => {
      const field = document.activeElement as HTMLInputElement;
      // React remembers the last value through a setter of its own on the element. Going through
      // the prototype's setter leaves that memory alone, so the input event counts as a change.
      // The text replaces the whole content of the field rather than adding to it.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      field.dispatchEvent(new Event("input", { bubbles: true }));
    });
  const focus = (name: string) => act(async () => page.querySelector<HTMLElement>(`[aria-label="${name}"]`)?.focus());
  // The cart is given as a function because the variable is replaced on every change; a plain
  // value would stay at the first cart.
  return { page, press, type, focus, focusSearch, trade, cart: () => cart };
}

test("the keys lead from the filter through every line, field and button", async () => {
  const { press, focus, focusSearch, page } = await openCart([line("A"), line("B"), line("C")]);
  const scanned = vi.fn();
  document.addEventListener("keydown", scanned);
  onTestFinished(() => document.removeEventListener("keydown", scanned));

  await focus("Find an item in the cart");
  // Each step starts where the one before ended, so the order matters. Plain arrows stop at the
  // ends: the second ArrowDown finds nothing below C and stays. With Ctrl they go round, from C to
  // A and back. ArrowRight past a line's last button returns to the line itself.
  for (const [keys, place] of [
    [["Tab"], "Cart item A"],
    [["Tab"], "Quantity of A"],
    [["Tab"], "Trade discount per unit of A"],
    [["ArrowDown"], "Trade discount per unit of B"],
    [["Tab"], "Quantity of B"],
    [["ArrowDown", "ArrowDown"], "Quantity of C"],
    [["Ctrl+ArrowDown"], "Quantity of A"],
    [["Ctrl+ArrowUp"], "Quantity of C"],
    [["Escape"], "Cart item C"],
    [["ArrowUp"], "Cart item B"],
    [["Enter"], "Quantity of B"],
    [["Enter"], "Cart item B"],
    [["ArrowRight"], "Decrease quantity of B"],
    [["ArrowRight", "ArrowRight"], "Remove B"],
    [["ArrowRight"], "Cart item B"],
  ] as const) {
    expect(await press(...keys)).toBe(place);
  }
  expect(page.querySelector('[aria-current="true"]')?.getAttribute("aria-label")).toBe("Cart item B");
  await press("Shift+Tab");
  expect(focusSearch).toHaveBeenCalledOnce();
  // The listener sits on the document, outside the React root, so it proves that each key pressed
  // here was stopped on its way up.
  expect(scanned).not.toHaveBeenCalled();
});

// While typing, only the shown total moves: 3 gives Rs.300, and 12 is held to the stock of 7, so
// Rs.700, with the cart still at 2. Leaving the field stores 7. For the loose line one arrow adds
// 0.5, from 1.25 to 1.75, and an emptied box keeps that quantity.
test("a typed quantity counts once the field is left, as far as the stock goes", async () => {
  const { press, type, focus, cart, page } = await openCart([line("A"), line("B", { loose: true, quantity: 1.25 })]);
  const total = () => page.querySelector("tbody td:nth-last-child(2)")?.textContent;
  await focus("Quantity of A");
  await type("3");
  expect([cart()[0]?.quantity, total()]).toEqual([2, "Rs.300"]);
  await type("12");
  expect([cart()[0]?.quantity, total()]).toEqual([2, "Rs.700"]);
  await press("ArrowDown");
  expect(cart()[0]?.quantity).toBe(7);
  await press("ArrowRight");
  expect(cart()[1]?.quantity).toBe(1.75);
  await type("");
  await press("Enter");
  expect(cart()[1]?.quantity).toBe(1.75);
  await press("Alt+Delete");
  expect(cart()).toHaveLength(1);
});

// Filtering takes the Rice line out of the page, so its boxes read undefined, yet the unread texts
// return with the line once the filter is emptied. Until a readable number is typed, the quantity
// stays 2 and no trade offer is sent.
test("what is no number stays in its box and changes nothing, also while the filter hides the line", async () => {
  const { page, type, focus, cart, trade } = await openCart([line("Rice", { unit: "Kg" }), line("Soap")]);
  const boxes = ["Quantity of Rice", "Trade discount per unit of Rice"];
  const shown = () => boxes.map((name) => page.querySelector<HTMLInputElement>(`[aria-label="${name}"]`)?.value);
  await focus("Quantity of Rice");
  await type("2,5");
  await focus("Trade discount per unit of Rice");
  await type("2.5");
  await focus("Find an item in the cart");
  await type("soap");
  expect(shown()).toEqual([undefined, undefined]);
  await type("");
  expect(shown()).toEqual(["2,5", "2.5"]);
  expect([...page.querySelectorAll("[role=alert]")].map((note) => note.textContent)).toEqual([
    "Write it without a comma.",
    "Write a whole number.",
  ]);
  expect([cart()[0]?.quantity, trade.mock.calls]).toEqual([2, []]);
  await focus("Quantity of Rice");
  await type("2.5");
  await focus("Quantity of Soap");
  expect([shown()[0], cart()[0]?.quantity]).toEqual(["2.5", 2.5]);
});

test("an amount in another unit of the same measure counts in that of the line, and two numbers are none", async () => {
  const { page, type, press, focus, cart } = await openCart([line("Rice", { unit: "Kg", loose: true }), line("Soap")]);
  const sold = async (name: string, typed: string) => {
    await focus(`Quantity of ${name}`);
    // Key by key, as the box shows it.
    for (let end = 1; end <= typed.length; end++) {
      // Each key is added to what the box shows, not to what was typed so far, so a box that
      // rewrote its text midway would be caught.
      const shown = page.querySelector<HTMLInputElement>(`[aria-label="Quantity of ${name}"]`)?.value ?? "";
      await type((end === 1 ? "" : shown) + typed[end - 1]);
    }
    await press("Enter");
    const box = page.querySelector<HTMLInputElement>(`[aria-label="Quantity of ${name}"]`);
    return [cart().find((each) => each.name === name)?.quantity, box?.value];
  };
  for (const [name, typed, quantity] of [
    ["Rice", "250gram", 0.25],
    ["Rice", "500 gm", 0.5],
    ["Rice", "3kg", 3],
    ["Soap", "2pcs", 2],
  ] as const) {
    // The typed text is in both arrays so that a failure names its case. 250 gram on a Kg line is
    // 250 / 1000 = 0.25, and after Enter the box shows the bare number.
    expect([typed, ...(await sold(name, typed))]).toEqual([typed, quantity, String(quantity)]);
  }
  // The 3 expected here is what "3kg" left behind above, so these refused texts depend on that
  // case being the last one for Rice.
  for (const typed of ["4pcs", "5bag", "6ml", "3x", "50rs", "1/2", "4x4", "1½"])
    expect((await sold("Rice", typed))[0]).toBe(3);
  expect(page.querySelector("[role=alert]")?.textContent).toBe("Write one number, such as 0.5.");
});

test("a trade offer is a whole number below the price, and stays as it is when nobody types", async () => {
  // The price before the offer is 87.5 + 12.5 = 100, which caps the typed 150 at 100. The field
  // shows 12.5 rounded to 13, and leaving it with 13 unchanged sends nothing, so the paisa
  // survive. Emptying the field sends 0 at once.
  const offered = line("A", { price: 87.5, tradeDiscount: 12.5 });
  const { press, type, focus, trade } = await openCart([offered]);
  await focus("Trade discount per unit of A");
  await press("Enter");
  expect(trade).not.toHaveBeenCalled();
  await focus("Trade discount per unit of A");
  await type("150");
  await type("");
  expect(trade.mock.calls).toEqual([
    ["A", 100, "pkr"],
    ["A", 0, "pkr"],
  ]);
});

// Whole items step by 1 and loose ones by 0.5. A step that would end below the smallest amount
// changes nothing: 0.8 less 0.5 would be 0.3, so 0.8 stays.
test.each([
  [1, -1, false, 1],
  [1.25, 1, true, 1.75],
  [0.8, -1, true, 0.8],
  [0.3, -1, true, 0.3],
  [1, -1, true, 0.5],
] as const)("an arrow from %d by %d, loose %s: %d", (quantity, change, loose, next) => {
  expect(steppedQuantity(quantity, change, loose)).toBe(next);
});

test("a line that the filter hides shows as soon as it is the current one", async () => {
  const { type, focus, press, page } = await openCart([line("Apple"), line("Bread")]);
  await focus("Find an item in the cart");
  await type(" bRE ");
  expect(page.querySelectorAll("[data-cart-row]")).toHaveLength(1);
  // The heading counts the quantities of the whole cart, 2 + 2, and not just the one line the
  // filter leaves.
  expect(page.querySelector("h2")?.textContent).toBe("4 items");
  // Tab goes from the filter to Bread, which is then removed. Apple is still in the cart but does
  // not match, hence the message.
  await press("Tab", "Alt+Delete");
  expect(page.textContent).toContain("No matching cart items");
});

test("the barcode on a pack finds its line, whichever batch that is of", async () => {
  const batch = (id: number, sku: string, expiry_date: string) => ({
    ...{ id, productId: 7, sku, barcode: sku, price: 100, cost: 60, discount: 0, stock: 5, lowStockLimit: 0 },
    ...{ status: "Active", attributes: { expiry_date } },
  });
  // A line's productId holds the id of a batch, not of the product: Cream has 2, the second batch
  // of product 7. The barcode typed belongs to batch 1 and stands nowhere in the line's own texts,
  // so only the lookup through the product's batches can find it.
  const { type, focus, page } = await openCart([line("Soap", { productId: 9 }), line("Cream", { productId: 2 })], {
    pos_products: [{ id: 7, name: "Cream", status: "Active", attributes: {} }],
    pos_variants: [batch(1, "8961000000017", "2020-01"), batch(2, "MV-2", "2099-06")],
  });
  await focus("Find an item in the cart");
  await type("8961000000017");
  const shown = [...page.querySelectorAll("[data-cart-row]")].map((row) => row.getAttribute("data-cart-row"));
  expect(shown).toEqual(["Cream"]);
});

test("a grocer sees which of two shades is on the bill", async () => {
  const shades = ["5G", "6N"].map((name) => line("Hair Colour", { cartId: name, colors: [{ name, hex: "" }] }));
  const { page } = await openCart(shades, { biz_type: "grocery" });
  expect(page.textContent).toMatch(/5G.*6N/);
});

test("a dose is worked out for a pack whose size stands in the product's unit", async () => {
  const agri = { kind: "Pesticide", dose: "200 ml", packSize: "400" };
  const { page, type, press, cart } = await openCart([line("A", { unit: "ML", agri })], { biz_type: "agri" });
  // The click has to leave the focus in the box it opens, since type writes into whatever is
  // focused.
  await act(async () => page.querySelector<HTMLElement>(".dose-button")?.click());
  await type("5");
  await press("Enter");
  // 5 times 200 ml is 1000 ml, and 1000 / 400 = 2.5 packs, which is rounded up to 3. The pack size
  // has no unit of its own, so ML comes from the line.
  expect(cart()[0]?.quantity).toBe(3);
});
