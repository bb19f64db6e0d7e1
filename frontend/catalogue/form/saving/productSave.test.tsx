// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { CounterAnswer } from "../../../../shared/bridge/counterChannel";
import { getBusinessType } from "../../../../shared/catalogue/businessTypes";
import { renameDepartment } from "../../../../shared/events/optionLists";
import { switchVariants } from "../../../../shared/events/productStatus";
import type { SessionUser } from "../../../../shared/records/account";
import type { ProductHeader, Variant } from "../../../../shared/records/product";
import type { StockMove } from "../../../../shared/records/stock";
import { AuthContext } from "../../../core/auth";
import { performEvent } from "../../../core/store/performEvent";
import { signedIn } from "../../../core/testing/openScreen";
import { openRealShop, type RealShop } from "../../../core/testing/realShop";
import { renderHook } from "../../../core/testing/renderHook";
import { AttributesProvider } from "../../provider/AttributesProvider";
import { ProductsProvider } from "../../provider/ProductsProvider";
import { findOpened } from "../EditProduct";
import { typedProduct } from "../typedProduct";
import { useTypedProduct } from "../useTypedProduct";
import { useProductSave } from "./useProductSave";

/**
 * The header as stored at the start. Tests that change the product outside spread it and lay their
 * own fields over it.
 */
const polo = { id: 1001, name: "Polo", category: "Shirts", brand: "", description: "", image: "", status: "Active" };
/**
 * `more` is spread last and replaces whole fields, so a test that passes `attributes` has to
 * repeat size and color.
 */
const variant = (id: number, size: string, more = {}) => ({
  id,
  productId: 1001,
  sku: `P-${id}`,
  barcode: `P-${id}`,
  price: 900,
  cost: 500,
  discount: 0,
  stock: 5,
  lowStockLimit: 2,
  attributes: { size, color: "Black" },
  ...more,
});

let shop: RealShop;
beforeEach(async () => {
  // Every test starts from this stock: 5 of M and none of L, so L may be taken off the form.
  shop = await openRealShop({
    biz_type: "garments",
    // As a spreadsheet brings it: without a unit and a department.
    pos_products: [{ ...polo, supplierId: null, taxRate: null, attributes: {} }],
    pos_variants: [variant(1, "M"), variant(2, "L", { stock: 0 })],
  });
});
afterEach(() => {
  // One test puts a shop server channel on the window; left there, it would reach the tests that
  // follow.
  delete window.posCounter;
});

const products = () => shop.value("pos_products") as ProductHeader[];
const variants = () => shop.value("pos_variants") as Variant[];
/**
 * The list of movements may not exist before the first one is written, which counts as none.
 */
const moves = () => (shop.value("pos_stock_moves") ?? []) as StockMove[];
const storedVariant = (id: number) => variants().find((row) => row.id === id);

/** The form of what an address names, or of a new product. */
async function openForm(address?: { id: string; variantOnly?: boolean }, user: Partial<SessionUser> = {}) {
  const type = getBusinessType("garments");
  const target = address && { variantOnly: false, ...address };
  // Reads the records as they are stored at this moment, so a later `changeOutside` is something
  // that the open form knows nothing of.
  const opened = target && findOpened(target, products(), variants());
  // Without a product the save takes the path for a new one: it needs the right to create and
  // looks for a namesake.
  const context = opened ?? { variants: [], variantOnly: false };
  const said: string[] = [];
  const screen = await renderHook(
    () => {
      const form = useTypedProduct(() => typedProduct(context, type, ["Piece"]));
      // Refusals and successes go into one list in the order in which they come, so a test sees
      // both what was said and how often.
      const refuse = ({ message }: { message: string }) => void said.push(message);
      const onSaved = (_status: string, _recoded: unknown, loss?: string) =>
        void said.push("saved", ...(loss ? [loss] : []));
      return { form, saving: useProductSave({ opened: context, type, form, refuse, onSaved }) };
    },
    (inner) => (
      <AuthContext value={signedIn({ user: { name: "Sana", ...user } })}>
        <AttributesProvider>
          <ProductsProvider>{inner}</ProductsProvider>
        </AttributesProvider>
      </AuthContext>
    ),
  );
  return {
    said,
    // A function, because every render brings a new result; a value taken once would keep the rows
    // and the `save` of an old render.
    current: () => screen.current,
    edit: (change: (edits: typeof screen.current.form.edits) => void) =>
      act(async () => change(screen.current.form.edits)),
    save: (status?: "Active" | "Inactive") => act(() => screen.current.saving.save(status)),
  };
}

test("a form that was open for hours saves what was typed in it, and nothing else", async () => {
  const form = await openForm({ id: "1001" });
  // Comes after opening: the form still shows a price of 900 and a stock of 5 while the shop has
  // 950 and 4.
  shop.changeOutside({
    pos_products: [{ ...polo, attributes: { department: "Men" } }],
    pos_variants: [variant(1, "M", { price: 950, stock: 4, attributes: { size: "M", color: "Black", shade: "x" } })],
  });
  await form.edit((edits) => {
    edits.patch({ description: "Cotton" });
    // Cost is the only field of this row that differs from its start, so the price of 950 from
    // outside has to survive the save.
    edits.patchRow("existing-1", { cost: "520" });
  });
  await form.save();
  expect(form.said).toEqual(["saved"]);
  // The department is the one set outside. The unit was missing and is what the form filled in by
  // itself, stored along with the product.
  expect(products()[0]).toMatchObject({ description: "Cotton", attributes: { department: "Men", unit: "Piece" } });
  expect(storedVariant(1)).toMatchObject({ price: 950, cost: 520, stock: 4, attributes: { size: "M", shade: "x" } });
  // The form's stock of 5 against the stored 4 is no correction by the user and must not become a
  // movement.
  expect(moves()).toEqual([]);
});

test("whoever saves goods that sell for less than they cost is told so", async () => {
  const form = await openForm({ id: "1001" });
  // 90 is below the cost of 500. That is no reason to refuse: the loss is told after the product
  // is stored.
  await form.edit((edits) => edits.patchRow("existing-1", { price: "90" }));
  await form.save();
  expect(form.said).toEqual(["saved", "Saved, but it costs Rs. 500 and sells for Rs. 90."]);
  expect(storedVariant(1)?.price).toBe(90);
});

test("a new product of a name that is on sale already is added with the second save", async () => {
  const form = await openForm();
  await form.edit((edits) => {
    // Case and outer spaces don't make it another name; the question shows the stored spelling.
    edits.patch({ name: " polo ", category: "Shirts" });
    edits.patchRows(() => ({ price: "950", attrs: { size: "XL", color: "Black" } }));
  });
  // A double click is no answer.
  await form.save();
  // Follows within the 700 ms that `useProductSave` counts from when the namesake was first named,
  // so it gets the same question again.
  await form.save();
  const question = expect.stringContaining("Polo is in Products already.");
  expect([form.said, products().length]).toEqual([[question, question], 1]);
  // Just longer than those 700 ms. The repeated question didn't restart the count, so the next
  // save is taken as the answer.
  await new Promise((done) => setTimeout(done, 750));
  await form.save();
  expect([form.said.at(-1), products().length]).toEqual(["saved", 2]);
});

test("what was taken off sale stays off it, until somebody touches the switch", async () => {
  // M has a status of its own. L has none yet and a price of 0, which matters once it is to be
  // sold again.
  shop.changeOutside({ pos_variants: [variant(1, "M", { status: "Inactive" }), variant(2, "L", { price: 0 })] });
  await performEvent(switchVariants, { id: "1", variantIds: [2], status: "Inactive" });
  const form = await openForm({ id: "1001" });
  await form.edit((edits) => edits.patch({ description: "Cotton" }));
  await form.save();
  expect(form.said).toEqual(["saved"]);
  expect(variants()).toMatchObject([{ status: "Inactive" }, { status: "Inactive" }]);
  // The rows give the same status before and after the edit, so the product keeps its own,
  // although both variants are off sale.
  expect(products()).toMatchObject([{ status: "Active", description: "Cotton" }]);

  // Touching the switch brings the checks for goods on sale into play: L still has a price of 0
  // and the whole save is refused.
  await form.edit((edits) => edits.patchRows(() => ({ status: "Active" })));
  await form.save();
  expect(form.said.at(-1)).toBe("Enter a selling price greater than zero, or save as Draft.");
  await form.edit((edits) => edits.patchRow("existing-2", { price: "900" }));
  await form.save();
  expect(variants()).toMatchObject([{ status: "Active" }, { status: "Active" }]);
});

test("while nobody can tell whether a new product was stored, the same one is sent again", async () => {
  const form = await openForm();
  await form.edit((edits) => {
    edits.patch({ name: "Kurta", category: "Kurtas" });
    edits.patchRow("first", { price: "1500", stock: "3" });
  });
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  let isSaved = false;
  channel.requestAsync = async (request) => {
    // Reads pass until the first patch, the request that stores the product.
    if (!isSaved && request.op !== "patch") return requestAsync(request);
    // The patch is really carried out and only its answer is lost. From then on every request
    // fails, so the form can't look up what became of it.
    if (!isSaved) await requestAsync(request);
    isSaved = true;
    throw new TypeError("Failed to fetch");
  };
  await form.save();
  expect([form.said, form.current().saving.isPending]).toEqual([
    [expect.stringContaining("This may have been saved")],
    true,
  ]);
  channel.requestAsync = requestAsync;
  // Sends the kept edit with the ids that it was given at the first attempt, not a new one built
  // from the form.
  await act(() => form.current().saving.retrySave());
  expect(form.said.at(-1)).toBe("saved");
  // Polo and one Kurta, with one opening movement for its 3 pieces: the second sending added
  // nothing.
  expect([products().length, moves().length]).toEqual([2, 1]);
});

test("one variant is corrected in its product, and leaves it only when the product's own details change", async () => {
  const price = await openForm({ id: "1", variantOnly: true });
  await price.edit((edits) => edits.patchRow("existing-1", { price: "950" }));
  await price.save();
  expect(products()).toHaveLength(1);
  expect(storedVariant(1)).toMatchObject({ productId: 1001, price: 950 });

  // Opened anew, so that the price saved above belongs to its start and the name is the only
  // change to the header.
  const name = await openForm({ id: "1", variantOnly: true });
  await name.edit((edits) => {
    edits.patch({ name: "Polo Slim" });
    edits.copyRow();
  });
  // A copied row gets a random key, so it has to be read from the form; the copy stands after the
  // single opened row.
  const added = name.current().form.typed.rows[1]?.key ?? "";
  await name.edit((edits) => edits.setAttribute(added, "size", "S"));
  await name.save();
  expect(name.said).toEqual(["saved"]);
  // The variant that was opened moves to a new product together with its copy, while L stays
  // behind in Polo.
  expect(products().map((product) => product.name)).toEqual(["Polo", "Polo Slim"]);
  expect(variants().map((row) => [row.productId, row.attributes?.size])).toEqual([
    [1002, "M"],
    [1001, "L"],
    [1002, "S"],
  ]);
});

test("goods never appear or vanish without a movement", async () => {
  const removal = await openForm({ id: "1001" });
  // L has no stock when its row is dropped, so the form lets it go. The 20 pieces arrive before
  // the save, which has to check the stored stock again.
  await removal.edit((edits) => edits.dropRow("existing-2"));
  shop.changeOutside({ pos_variants: [variant(1, "M"), variant(2, "L", { stock: 20 })] });
  await removal.save();
  expect(removal.said).toEqual(["Adjust this variant stock to zero before removing it."]);
  expect(storedVariant(2)?.deletedAt).toBeUndefined();

  const addition = await openForm({ id: "1001" });
  await addition.edit((edits) => edits.copyRow());
  // The third row: the copy comes after the two saved ones.
  const key = addition.current().form.typed.rows[2]?.key ?? "";
  await addition.edit((edits) => {
    edits.setAttribute(key, "size", "XL");
    edits.patchRow(key, { stock: "2.5" });
  });
  // With writes failing, neither the variant nor its opening movement may be stored without the
  // other.
  shop.stopWrites();
  await addition.save();
  expect([variants().length, moves().length]).toEqual([2, 0]);
  shop.stopWrites(false);
  // Pressed twice.
  await act(async () => {
    const { save } = addition.current().saving;
    // Both calls come from the same render, where `isSaving` is still false for both. The second
    // is stopped by the ref that the first sets before it waits for anything.
    await Promise.all([save("Active"), save("Active")]);
  });
  expect(addition.said.at(-1)).toBe("saved");
  // A copy starts without codes, so this barcode was made during the save.
  expect(storedVariant(3)).toMatchObject({ stock: 2.5, barcode: "XLG-1001-BLK" });
  // `productId` of a movement holds the id of the variant, 3, and not that of the product, 1001.
  expect(moves()).toMatchObject([{ productId: 3, type: "opening", qty: 2.5, user: "Sana" }]);

  const late = await openForm({ id: "1001" });
  // Removed while the form is open: saving must not bring the product back.
  shop.changeOutside({ pos_products: [{ ...polo, attributes: {}, deletedAt: "2025-03-10T10:00:00Z" }] });
  await late.save();
  expect(late.said).toEqual(["The product no longer exists. Reload Products and try again."]);
});

test("a barcode changes only when an administrator confirms it", async () => {
  const manager = await openForm({ id: "1001" }, { role: "manager" });
  // Emptying the field counts as a change of the barcode too.
  await manager.edit((edits) => edits.patchRow("existing-1", { barcode: "" }));
  await manager.save();
  expect(manager.said).toEqual(["Only an administrator can change an existing barcode."]);

  const admin = await openForm({ id: "1001" });
  await admin.edit((edits) => edits.patchRow("existing-1", { barcode: "890100" }));
  await admin.save();
  // The save of an administrator stops here with nothing sent; only the confirmation carries it
  // on.
  const question = admin.current().saving.barcodeQuestion;
  expect(question?.changes).toEqual([{ variantId: 1, before: "P-1", after: "890100" }]);
  expect(storedVariant(1)?.barcode).toBe("P-1");
  await act(async () => question?.onConfirm());
  // `onConfirm` starts the save without returning its promise, so there is nothing to wait for but
  // the message.
  await expect.poll(() => admin.said).toEqual(["saved"]);
  // The SKU was the same as the barcode and follows it.
  expect(storedVariant(1)).toMatchObject({ sku: "890100", barcode: "890100" });
});

test("the shop server gets the same command again until it has answered", async () => {
  const mirrored = { externalId: "mc:a", serverRevision: 3 };
  shop.changeOutside({
    pos_products: [{ ...polo, attributes: {}, ...mirrored }],
    pos_variants: [variant(1, "M", mirrored)],
  });
  const sent: Record<string, unknown>[] = [];
  // Taken in turn: a failure without a code leaves open whether the command was carried out, one
  // with a code is a definite refusal, and the last is a success.
  const answers: CounterAnswer[] = [
    { ok: false, error: "Shop connection is unavailable." },
    { ok: false, error: "This barcode is in use.", code: "BARCODE_IN_USE" },
    { ok: true, data: {} },
  ];
  const editCatalogue = async (command: Record<string, unknown>) => {
    sent.push(command);
    return answers[sent.length - 1] as CounterAnswer;
  };
  window.posCounter = { editCatalogue } as unknown as typeof window.posCounter;

  const form = await openForm({ id: "1001" }, { multiCounter: true });
  await form.save();
  expect(form.current().saving.isPending).toBe(true);
  await act(() => form.current().saving.retrySave());
  expect(form.current().saving.isPending).toBe(false);
  await form.save();
  expect(form.said).toEqual(["Shop connection is unavailable.", "This barcode is in use.", "saved"]);
  // The retry passes on the very same object, request id included. After the definite refusal a
  // save counts as a new request and gets another id.
  expect(sent[1]).toBe(sent[0]);
  expect(sent[2]?.requestId).not.toBe(sent[0]?.requestId);
  // The revision stored here stays at 3 although the server took the edit.
  expect(products()[0]).toMatchObject(mirrored);
  expect(moves()).toEqual([]);
});

test("a department gets its new name in the list and on every product at once", async () => {
  // A removed product is renamed as well, or it would still carry the old department.
  const removed = { ...polo, id: 1002, attributes: { department: "Men", unit: "Piece" }, deletedAt: "2025-01-01" };
  shop.changeOutside({ pos_products: [{ ...polo, attributes: { department: "Women" } }, removed] });
  await performEvent(renameDepartment, { from: "Men", to: "Gents", defaults: ["Men", "Women"] });
  expect(products().map(({ attributes }) => attributes.department)).toEqual(["Women", "Gents"]);
  expect(products()[1]?.attributes.unit).toBe("Piece");
  // No list was stored yet, so the defaults are taken and the new name stands in the place of the
  // old one.
  expect(shop.value("pos_departments")).toEqual(["Gents", "Women"]);
});
