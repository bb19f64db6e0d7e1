// @vitest-environment jsdom
import { utils, write } from "@e965/xlsx";
import { afterEach, expect, test, vi } from "vitest";
import { getBusinessType } from "../../../shared/catalogue/businessTypes";
import type { ProductCommand } from "../../../shared/events/productCommand";
import { removeVariants } from "../../../shared/events/productRemoval";
import { switchVariants } from "../../../shared/events/productStatus";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import { openRealShop } from "../../core/testing/realShop";
import { readShopFile } from "../import/importShopFile";
import { chooseFile } from "./chooseFile";
import { ProductManagement } from "./ProductManagement";

vi.mock("./chooseFile");
// There are no threads here.
vi.mock("../../import/spreadsheet/reading/readSpreadsheet", async () => ({
  readSpreadsheet: (await import("../../import/spreadsheet/reading/readSheets")).readSheets,
}));

const product = (id: number) => ({ id, name: `Shirt ${id}`, status: "Active", attributes: {} });
const variant = (id: number, productId: number, stock: number) => ({
  id,
  productId,
  stock,
  sku: `S-${id}`,
  price: 100,
});
const STORED = {
  pos_products: [product(1001), product(1002)],
  pos_variants: [variant(1, 1001, 5), variant(2, 1001, -2), variant(3, 1002, 4), variant(4, 1002, 1)],
};
const remove = (variantIds: number[], at: string) =>
  performEvent(removeVariants, { id: at, at, variantIds, userName: "Nadia" });

test("a removed product takes its variants along, and its stock is written off", async () => {
  const shop = await openRealShop(STORED);
  const at = "2025-03-10T10:00:00.000Z";
  const deleted = { deletedAt: at };
  expect(await remove([1, 2, 3], at)).toBe(9);
  expect(shop.value("pos_products")).toMatchObject([deleted, { id: 1002 }]);
  expect(shop.value("pos_products")).not.toMatchObject([{}, deleted]);
  expect(shop.value("pos_variants")).toMatchObject([
    { stock: 0, ...deleted },
    { stock: -2, ...deleted },
    { stock: 0, ...deleted },
    { stock: 1 },
  ]);
  const explained = { type: "adjustment", user: "Nadia", reason: "Stock written off: product deleted" };
  const moves = [
    { productId: 1, qty: -5, ...explained },
    { productId: 3, qty: -4, ...explained },
  ];
  expect(shop.value("pos_stock_moves")).toMatchObject(moves);
  // Sent again, and answered with yes.
  await remove([1, 2, 3], at);
  expect(shop.value("pos_stock_moves")).toMatchObject(moves);
  await expect(remove([1], "2025-03-11")).rejects.toThrow("This product was already deleted.");
  expect(await remove([3, 4], "2025-03-11")).toBe(1);
});

test("whoever deletes one of several batches reads which", async () => {
  const batches = ["B1", "B2"].map((batch_no, place) => ({ ...variant(place + 1, 1001, 5), attributes: { batch_no } }));
  const stored = { biz_type: "pharmacy", pos_products: [product(1001)], pos_variants: batches };
  const { press, texts, until } = await openScreen(<ProductManagement />, { stored });
  await press("By Variant");
  await press("Delete product: Shirt 1001");
  await until(() => expect(texts("[role=dialog] p").join()).toContain("(Batch B2)"));
});

test("the variants of a line change their status together", async () => {
  const shop = await openRealShop(STORED);
  await performEvent(switchVariants, { id: "1", variantIds: [1, 2], status: "Inactive" });
  const inactive = { status: "Inactive" };
  expect(shop.value("pos_variants")).toMatchObject([inactive, inactive, { id: 3 }, { id: 4 }]);
  expect(shop.value("pos_products")).toMatchObject([{ status: "Active" }, {}]);
});

afterEach(() => {
  delete window.posCounter;
});

test("a file for the shop server is asked about first, and its bad rows are named at the end", async () => {
  const names: string[] = [];
  const addProducts = async (commands: readonly ProductCommand[]) => {
    names.push(...commands.map(({ product: { name } }) => name));
    return { ok: true, data: { saved: commands.length } };
  };
  window.posCounter = { addProducts } as unknown as typeof window.posCounter;
  const csv = "Rahat Store;\n\nBarcode;Item;Sale Rate\nB1;Belt;850,50\nB2;Cap;#N/A\nB3;Tie;1,250";
  vi.mocked(chooseFile).mockResolvedValue(new File([csv], "goods.csv"));
  const { find, press, texts, until, notices } = await openScreen(<ProductManagement />, {
    user: { multiCounter: true },
    stored: { biz_type: "garments" },
  });
  const choose = async () => {
    await press("Import / Export");
    await until(() => find("[role=menuitem]", "Import"));
    await press("Import", "[role=menuitem]");
    await until(() => find("h2", "Import this file as it is?"));
  };
  await choose();
  expect(texts("[role=dialog] li")).toEqual([
    expect.stringContaining("No column fills Cost Price"),
    expect.stringContaining("No column fills Stock Qty"),
  ]);
  await press("Cancel");
  await choose();
  expect(names).toEqual([]);
  await press("Import", "[role=dialog] button");
  await until(() => find("h2", "Some products were left out"));
  expect([names, notices]).toEqual([["Belt"], ["Imported 1 product to the shop catalogue."]]);
  expect(texts("[role=dialog] li")).toEqual([
    expect.stringContaining('Row 5: "Sale Rate" holds #N/A'),
    expect.stringContaining('Row 6: "Sale Rate" holds "1,250": 1250 or 1.25?'),
  ]);
});

test("of a workbook, the shop server gets the first sheet", async () => {
  const book = utils.book_new();
  const goods = [["Barcode", "Item", "Rate", "Cost"], ...["B1", "B2"].map((code) => [code, "Belt", 850.5, 1.25])];
  utils.book_append_sheet(book, utils.aoa_to_sheet(goods), "Goods");
  utils.book_append_sheet(book, utils.aoa_to_sheet([["Name"], ["Ali"]]), "People");
  const file = new File([write(book, { type: "array", bookType: "xlsx" })], "goods.xlsx");
  const found = await readShopFile(file, getBusinessType("garments"), { products: [], variants: [] });
  expect(found).toMatchObject({
    products: [1, 2].map(() => ({ command: { variants: [{ record: { pricePaisa: 85_050 } }] } })),
    problems: [],
    notes: [
      expect.stringContaining('Only the sheet "Goods" is imported.'),
      expect.stringContaining("No column fills Stock Qty"),
    ],
  });
});

test("an edit that the shop server has not answered is sent again as it was, before any other one", async () => {
  const sent: { requestId?: string }[] = [];
  let isLost = true;
  const editCatalogue = async (edit: object) => {
    sent.push(edit);
    if (isLost) throw new Error("Connection lost.");
    return { ok: true, data: null };
  };
  window.posCounter = { editCatalogue } as unknown as typeof window.posCounter;
  const mirrored = (id: string) => ({ externalId: `mc:${id}`, serverRevision: 4 });
  const texts = { category: "", brand: "", description: "", image: "" };
  const { find, press, until, notices } = await openScreen(<ProductManagement />, {
    user: { multiCounter: true },
    stored: {
      pos_products: [
        { ...product(1001), ...texts, ...mirrored("p1") },
        { ...product(1002), ...texts, ...mirrored("p2") },
      ],
      pos_variants: [1, 2].map((place) => ({
        ...variant(place, 1000 + place, 0),
        ...{ cost: 0, discount: 0, lowStockLimit: 0, status: "Active" },
        ...mirrored(`v${place}`),
      })),
    },
  });
  const switchOf = (name: string) => press(`${name} is for sale`, "[role=switch]");
  await until(() => find("[role=switch]", "Shirt 1001 is for sale"));

  await switchOf("Shirt 1001");
  await until(() => expect(notices).toEqual([expect.stringContaining("This may have been saved")]));
  isLost = false;
  await switchOf("Shirt 1002");
  await until(() => expect(notices[1]).toContain("Retry the previous product action first"));
  await switchOf("Shirt 1001");
  await until(() => expect(notices[2]).toBe("Shop product updated."));
  expect(sent[1]).toBe(sent[0]);
  await switchOf("Shirt 1002");
  await until(() => expect(notices[3]).toBe("Shop product updated."));
  expect(sent).toMatchObject([
    { sourceProduct: { id: "p1" }, variants: [{ record: { id: "v1", active: false }, archived: false }] },
    {},
    { sourceProduct: { id: "p2" }, variants: [{ record: { id: "v2" } }] },
  ]);
});

test("goods are also found by a category that none but they know", async () => {
  const { texts, until } = await openScreen(<ProductManagement />, {
    stored: {
      pos_categories: ["Shirts"],
      pos_products: [{ ...product(1001), category: "Ships" }],
      pos_variants: [variant(1, 1001, 0)],
    },
  });
  await until(() => expect(texts("option")).toEqual(expect.arrayContaining(["Shirts", "Ships"])));
});
