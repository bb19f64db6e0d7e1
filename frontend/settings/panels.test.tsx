// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { AttributesProvider, ProductsProvider } from "../catalogue";
import { type Auth, AuthContext } from "../core/auth";
import { getAgriSettings, getGodownSettings, getShopProfile } from "../core/settings";
import { showToast } from "../core/showToast";
import { openRealShop, type StoredForTest } from "../core/testing/realShop";
import "../core/testing/renderHook";
import { AttributesWithDefaults } from "./attributes/AttributesWithDefaults";
import { BusinessSettings } from "./business/BusinessSettings";
import { PosSettings } from "./pos/PosSettings";

/**
 * Both toasts are silenced and recorded, so a test can count the messages and read the last one.
 */
const said = {
  success: vi.spyOn(showToast, "success").mockImplementation(() => undefined),
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
};
// Clears the recorded calls but keeps the silent implementations. Without it, counts such as "one
// error" would include the toasts of earlier tests.
afterEach(() => vi.clearAllMocks());
vi.stubGlobal(
  "ResizeObserver",
  class {
    observe = () => undefined;
    unobserve = () => undefined;
    disconnect = () => undefined;
  },
);

/**
 * Opens a shop with the given values, renders one settings panel inside the providers and returns
 * helpers that act as a user does. The shop comes first, so that the panel's first render already
 * finds the stored values. Each helper waits for React's updates through `act`, so expectations
 * can follow directly.
 */
async function openPanel(panel: ReactNode, values: StoredForTest) {
  const shop = await openRealShop(values);
  // `canFeature` reads this object at each call, so a test can take the right away after the panel
  // has been rendered.
  const rights = { mayEdit: true };
  const auth = { user: { name: "Nadia", role: "admin" }, canFeature: () => rights.mayEdit } as unknown as Auth;
  // The page has to hang in the document: `find` searches there, and an element outside it can't
  // take the focus.
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  // Runs even when the test fails. Unmounting comes before removal, and no panel is left over for
  // the next test's `find` to meet.
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  await act(async () =>
    root.render(
      <AuthContext value={auth}>
        <AttributesProvider>
          <ProductsProvider>{panel}</ProductsProvider>
        </AttributesProvider>
      </AuthContext>,
    ),
  );

  /** By its accessible name, or the text that it shows. */
  const find = <Kind extends HTMLElement>(name: string): Kind => {
    // An aria-label goes before the text, and the match is exact: "Add" doesn't find "Add Garments
    // lists".
    const isNamed = (element: Element) => (element.getAttribute("aria-label") ?? element.textContent) === name;
    const found = [...document.querySelectorAll("button, input, select, label")].find(isNamed);
    if (!found) throw new Error(`There is nothing named ${name}.`);
    // A label leads to the field that it belongs to. If its `htmlFor` is empty or matches nothing,
    // the label itself is returned.
    return ((found instanceof HTMLLabelElement && document.getElementById(found.htmlFor)) || found) as Kind;
  };
  const press = (name: string) =>
    act(async () => {
      const button = find(name);
      // `click()` sends no mousedown of its own, so a control that listens for the press would
      // otherwise miss it.
      button.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
      button.click();
    });
  const type = (name: string, text: string) =>
    act(async () => {
      const field = find<HTMLInputElement>(name);
      field.focus();
      // React watches `value` on the element itself and ignores an input event when it thinks the
      // value is unchanged. The prototype's setter goes round that watch, so `onChange` runs.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      field.dispatchEvent(new Event("input", { bubbles: true }));
    });
  /** Types into a field and goes on. */
  const enter = async (name: string, text: string) => {
    await type(name, text);
    // The field is looked up again, since typing may have rendered another element. Leaving it is
    // what makes the agri fields check and store their text.
    await act(async () => find(name).blur());
  };
  return { shop, page, rights, find, press, type, enter };
}

/**
 * An active product without attributes; `more` comes last, so it can replace any of these
 * defaults.
 */
const product = (id: number, more: object) => ({ id, name: `Item ${id}`, status: "Active", attributes: {}, ...more });

test("an option list keeps what others add to it, and what products carry", async () => {
  const { shop, find, press, type } = await openPanel(<AttributesWithDefaults />, {
    biz_type: "garments",
    pos_brands: ["Khaadi", "Sapphire", "Bonanza"],
    pos_products: [
      product(1, { brand: "Khaadi", category: "Shirts" }),
      product(2, { brand: "Bonanza", category: "Shirts", deletedAt: "2026-01-01T00:00:00.000Z" }),
    ],
  });
  await press("Brands");
  // The first brand is on a live product and can't be deleted. The third is only on a deleted
  // product, which doesn't count as use.
  expect(["Khaadi", "Sapphire", "Bonanza"].map((name) => find<HTMLButtonElement>(`Delete ${name}`).disabled)).toEqual([
    true,
    false,
    false,
  ]);

  await press("Delete Sapphire");
  await press("Confirm deletion");
  await press("Rename Khaadi");
  await type("Brand name", " Khaadi Pret ");
  await press("Save name");
  // The deletion and the new name are still a draft: the stored list is the one that the test
  // began with.
  expect(shop.value("pos_brands")).toEqual(["Khaadi", "Sapphire", "Bonanza"]);
  // Changing to another list with a draft open asks first; staying keeps both changes for the save
  // below.
  await press("Categories");
  await press("Cancel and stay on this page");

  // Another writer adds a fourth brand while the draft is open. Saving has to apply the draft to
  // this newer list and not write back the one first read.
  await act(async () => shop.changeOutside({ pos_brands: ["Khaadi", "Sapphire", "Bonanza", "Gul Ahmed"] }));
  // Case doesn't make a name new, so this duplicate keeps Add disabled.
  await type("New brand", "bonanza");
  expect(find<HTMLButtonElement>("Add").disabled).toBe(true);
  await type("New brand", "Alkaram");
  // A failed write gives one error and leaves the typed name in its field, ready for the second
  // press.
  shop.stopWrites();
  await press("Add");
  expect([said.error.mock.calls.length, find<HTMLInputElement>("New brand").value]).toEqual([1, "Alkaram"]);
  shop.stopWrites(false);
  await press("Add");
  // Of the four stored brands the first is renamed and trimmed, the second is gone, the third and
  // the outside one stay, and the new one is appended.
  expect(shop.value("pos_brands")).toEqual(["Khaadi Pret", "Bonanza", "Gul Ahmed", "Alkaram"]);
  expect(find("Saved!")).toBeDefined();
});

test("a unit that only products carry belongs to the list, and names are given once", async () => {
  const { shop, find, press, type } = await openPanel(<AttributesWithDefaults />, {
    biz_type: "grocery",
    pos_units: ["Piece", "Dozen"],
    pos_products: [product(1, { attributes: { unit: "Kg" } })],
  });
  await press("Units");
  // Kg isn't in the stored units; it is listed because a product carries it, and for the same
  // reason it can't be renamed.
  expect(find<HTMLButtonElement>("Rename Kg").disabled).toBe(true);
  await press("Rename Dozen");
  await type("Unit name", "kg");
  await press("Save name");
  expect(said.error).toHaveBeenLastCalledWith("Unit already exists");
  // Another case of the unit's own name is no duplicate of itself. The save also writes Kg into
  // the stored list, which now has three units.
  await type("Unit name", "DOZEN");
  await press("Save name");
  expect([shop.value("pos_units"), said.success.mock.lastCall]).toEqual([["Piece", "DOZEN", "Kg"], ["Unit updated"]]);
});

test("the standard lists take nothing away, and bring the sizes into their order", async () => {
  const { shop, page, press } = await openPanel(<AttributesWithDefaults />, {
    biz_type: "garments",
    pos_sizes: ["40", "XS", "42"],
    pos_colors: [{ name: "White", hex: "#ffffff" }],
  });
  // One of the three stored sizes and the colour White are standard already, so they aren't
  // counted among the additions.
  expect(page.textContent).toContain("Add 13 sizes, 8 colors for a garments shop.");
  await press("Add Garments lists");
  const sizes = shop.value("pos_sizes") as string[];
  // 3 stored sizes and 13 new ones make 16. XS moves from the middle to second place, and 40 and
  // 42 end the list.
  expect([sizes.length, sizes.slice(0, 2), sizes.slice(-2)]).toEqual([16, ["Free Size", "XS"], ["40", "42"]]);
  expect((shop.value("pos_colors") as unknown[])[0]).toEqual({ name: "White", hex: "#ffffff" });
  expect(page.textContent).not.toContain("Standard garments lists");
});

// A text as outcome is the message for refused input; an object is the part of the stored settings
// to expect. The rows try the edges: 10001 bags and 366 days are just too many, 02-29 is a day but
// 02-30 isn't, and 1.236 is rounded to 1.24.
test.each([
  ["Bags per CNIC per day", "2.5", "Enter whole bags from 0 to 10,000."],
  ["Bags per CNIC per day", "10001", "Enter whole bags from 0 to 10,000."],
  ["Bags per CNIC per day", "5", { bagLimit: 5 }],
  ["Days before expiry", "0", { returnAlertDays: 0 }],
  ["Days before expiry", "366", "Enter whole days from 0 to 365."],
  ["Late charge % per month", "10.5", "Enter a monthly % from 0 to 10."],
  ["Late charge % per month", "1.236", { lateChargePercent: 1.24 }],
  ["Rabi due (MM-DD)", "02-30", "Enter the due day as month-day, for example 05-31."],
  ["Rabi due (MM-DD)", " 02-29", { rabiDue: "02-29" }],
  ["Khaad categories (comma separated; blank = all khaad)", "", { bagLimitCategories: "" }],
] as const)("in the agri settings %s takes %j", async (field, typed, outcome) => {
  const { shop, page, find, enter } = await openPanel(<PosSettings />, { biz_type: "agri" });
  await enter(field, typed);
  if (typeof outcome === "string") {
    expect(page.querySelector('[role="alert"]')?.textContent).toBe(outcome);
    // Refused input writes nothing at all, and the field keeps what was typed so that it can be
    // corrected.
    expect([shop.text("agri_settings"), find<HTMLInputElement>(field).value]).toEqual([null, typed]);
  } else expect(shop.value("agri_settings")).toMatchObject(outcome);
});

test("agri settings that are changed in one go are all stored", async () => {
  const { enter, find, rights } = await openPanel(<PosSettings />, {
    biz_type: "agri",
    agri_settings: { bagLimit: 99_999, seedLicence: " S-1 " },
  });
  // Both clicks fall into one `act`, so no finished render lies between them. The second change
  // must build on the first, or the Kissan Card setting would be lost.
  await act(async () => {
    find("Kissan Card payments").click();
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent?.startsWith("Block"))?.click();
  });
  // Stored values are checked when read as well: 99,999 bags is above 10,000 and counts as 0, and
  // the licence loses its spaces.
  expect(getAgriSettings()).toMatchObject({
    kissanCard: true,
    notifiedPrice: "block",
    seedLicence: "S-1",
    bagLimit: 0,
  });
  // The right is withdrawn with the panel already open, so the refusal has to happen when the
  // field is stored, not only when it is drawn.
  rights.mayEdit = false;
  await enter("Seed dealer licence no", "S-2");
  expect([getAgriSettings().seedLicence, said.error.mock.calls.length]).toEqual(["S-1", 1]);
});

test("credit needs a customer, whichever switch is pressed", async () => {
  const { shop, press } = await openPanel(<PosSettings />, { biz_type: "grocery" });
  // Each pair is customer selection, then credit sales, in the order in which they are stored.
  const stored = () => Object.values(shop.value("pos_customer_sales_settings") as object);
  const pressed = [];
  for (const name of ["Show customer selection in cart", "Show customer selection in cart", "Allow credit sales"]) {
    await press(name);
    pressed.push(stored());
  }
  // The last two presses go from both on to both off, and then credit alone brings customer
  // selection back with it.
  await press("Show customer selection in cart");
  await press("Allow credit sales");
  expect([...pressed, stored()]).toEqual([
    [false, false],
    [true, false],
    [true, true],
    [true, true],
  ]);
});

test("turning the godown off asks first, and then all goods lie in the shop", async () => {
  const { shop, press } = await openPanel(<PosSettings />, {
    biz_type: "grocery",
    godown_settings: { enabled: true, name: "Back Store" },
    pos_variants: [2.5, 10, 0.125, 0].map((godownStock, id) => ({ id: id + 1, productId: 1, stock: 20, godownStock })),
  });
  await press("Keep godown stock separately");
  const question = document.querySelector('[role="dialog"]')?.textContent;
  // The question names the amount and the store, so nobody merges the stock without knowing how
  // much it is.
  expect(question).toContain("3 packs have 12.625 in the back store. Turning it off counts all of it as shop stock");
  await press("Keep it on");
  expect(getGodownSettings().enabled).toBe(true);

  await press("Keep godown stock separately");
  await press("Turn off");
  expect(getGodownSettings()).toEqual({ enabled: false, name: "Back Store" });
  // The field itself has to go, not just become 0, and each of the three packs that had goods
  // leaves one move behind.
  expect(shop.text("pos_variants")).not.toContain("godownStock");
  expect(shop.value("pos_godown_moves")).toHaveLength(3);
});

test("the registered email is saved alone: at a counter, the other details can't be changed", async () => {
  const { shop, press, type } = await openPanel(<BusinessSettings />, { biz_phone: "+923001234567" });
  // Only the email differs, so the save mustn't ask for the missing business name or touch the
  // phone. The space before the address is trimmed.
  await type("Email", " new@example.com");
  await press("Save Changes");
  expect([shop.text("pos_admin_email"), shop.text("biz_phone")]).toEqual(["new@example.com", "+923001234567"]);
});

test("the buyer of a PC finds his own name on the bills, and the day's reports go to the seller no more", async () => {
  // The stored owner's name equals this administrator's, which is how the shop looks before it
  // changes hands.
  const seller = { id: "setup-admin-1", name: "Aslam Khan", role: "admin", initials: "AK", username: "owner" };
  const owner = { name: "Owner", email: "aslam@example.com" };
  const { shop, page, press, type } = await openPanel(<BusinessSettings />, {
    ...{ biz_owner: seller.name, biz_phone: "+923001234567", pos_admin_email: owner.email, pos_setup_admin: seller },
    pos_daily_email: { enabled: true, owner, recipientAccess: [], recipients: [] },
    whatsapp_reports: { enabled: true, recipients: [{ name: "Owner", number: "923001234567" }] },
  });
  // A new number alone is the same owner's.
  await type("Phone number", "3451112222");
  // The warning depends on who the owner is: a new phone number alone doesn't raise it, a new name
  // and email do.
  expect(page.textContent).not.toContain("another owner");
  await type("Owner Name", "Bashir Ahmed");
  await type("Email", "bashir@example.com");
  expect(page.textContent).toContain("the day's reports by email and WhatsApp will be off");
  await press("Save Changes");
  // Name and initials follow the new owner, while the id, role and username stay, so the same
  // account goes on.
  expect(shop.value("pos_setup_admin")).toEqual({ ...seller, name: "Bashir Ahmed", initials: "BA" });
  expect(shop.value("pos_daily_email")).toMatchObject({ enabled: false, owner: { email: "bashir@example.com" } });
  // The reports are off, but their recipient already has the new number, written with the country
  // code: 3451112222 becomes 923451112222.
  expect(shop.value("whatsapp_reports")).toMatchObject({ enabled: false, recipients: [{ number: "923451112222" }] });
});

test("backups of a PC that was sold with its shop go to the seller's Google Drive no more, which its buyer reads before", async () => {
  // Stands in for the desktop bridge and says that copies are being sent; without that there would
  // be nothing to warn about or to end.
  const endDriveCopies = vi.fn(async () => {});
  vi.stubGlobal("posDesktop", { sendsDriveCopies: async () => true, endDriveCopies });
  // Later tests must find no bridge again, even if this one fails.
  onTestFinished(() => void vi.stubGlobal("posDesktop", undefined));
  const details = { biz_owner: "Aslam Khan", biz_phone: "+923001234567" };
  const { page, press, type } = await openPanel(<BusinessSettings />, details);
  await type("Phone number", "3451112222");
  expect(page.textContent).not.toContain("another owner");
  await type("Owner Name", "Bashir Ahmed");
  expect(page.textContent).toContain(
    "so the copies of backups to Google Drive will be off. Turn them on again under Backup.",
  );
  await press("Save Changes");
  // The copies end with the save and not while the name is being typed, and they are ended once.
  expect(endDriveCopies).toHaveBeenCalledOnce();
});

test("the shop's details are saved together, and only with a number that can be called", async () => {
  const { shop, page, press, type, find } = await openPanel(<BusinessSettings />, {
    pos_admin_email: "shop@example.com",
    biz_name: "Corner Store",
    biz_phone: "+923001234567",
    biz_currency: "XYZ",
  });
  // A currency code outside the usual ones is shown as stored, and with no change made there is
  // nothing to save.
  expect(find<HTMLInputElement>("Currency (read-only)").value).toBe("XYZ");
  expect(find<HTMLButtonElement>("Save Changes").disabled).toBe(true);
  await type("Business Name", "  ");
  await type("Phone number", "30012");
  await press("Save Changes");
  expect(page.textContent).toContain("Choose the country and enter a valid phone number");
  // The blank name was changed too, but one invalid field holds back the whole form.
  expect(shop.text("biz_name")).toBe("Corner Store");

  await type("Phone number", "3217654321");
  await type("Email", "new at example.com");
  await press("Save Changes");
  expect(page.textContent).toContain("Enter a valid email address");
  await type("Email", " new@example.com");
  await press("Save Changes");
  // The blank name becomes the usual one, the number gets its country code and spacing, and the
  // email is trimmed.
  const saved = { name: "Kavro POS", phone: "+92 321 7654321", adminEmail: "new@example.com" };
  expect(getShopProfile()).toMatchObject(saved);
  // `find` throws when nothing matches, so reaching the comparison already proves the note. The
  // name field shows what was stored, not the blanks that were typed.
  expect([find("Saved!"), find<HTMLInputElement>("Business Name").value]).toEqual([expect.anything(), "Kavro POS"]);
});
