// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { typeInto } from "../../kit";
import { EMPTY_SALE, type SaleDraft, saleIn, useSaleDraft } from "../draft/saleDraft";
import { RxPanel } from "./RxPanel";

// React expects this flag where act is used, and warns without it.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

const xanax: CartLine = { cartId: "1", productId: 1, name: "Xanax", sku: "1", quantity: 1, price: 12, rx: true };
const nadia = { customerId: "7", name: "Nadia" } as CustomerAccountDraft;

/**
 * Cart and customer come from the draft store, so what fill writes and what the panel records meet
 * in one place.
 */
function Sale() {
  const [cart, setCart] = useSaleDraft("cart");
  const [customer] = useSaleDraft("account");
  return <RxPanel {...{ cart, setCart, customer }} focusSearch={() => undefined} />;
}

/** The panel on a sale with these `values`. */
async function openPanel(values: Partial<SaleDraft>) {
  const drafts = new DraftStore();
  // Writes only the keys it is given; the rest of the sale stays as it was.
  const fill = (next: Partial<SaleDraft>) =>
    act(async () => {
      for (const [key, value] of Object.entries(next)) saleIn(drafts).set(key as keyof SaleDraft, value);
    });
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  // focusPrescription searches the whole document, so a panel left mounted by an earlier test
  // could take the focus instead.
  onTestFinished(() => act(() => root.unmount()));
  // The sale is filled before the first render, so the panel opens with its medicine and customer.
  await fill(values);
  await act(async () =>
    root.render(
      <TabDrafts value={drafts}>
        <Sale />
      </TabDrafts>,
    ),
  );
  const fields = () => [...page.querySelectorAll("input")];
  return {
    fill,
    // The fields come in page order: patient, doctor, prescription number. The places given to
    // type count the same way from 0.
    typed: () => fields().map((field) => field.value),
    type: (place: number, text: string) => act(async () => typeInto(fields()[place] as HTMLInputElement, text)),
    record: () => act(async () => page.querySelector("button")?.click()),
    recorded: () => saleIn(drafts).get("cart")[0]?.rxInfo,
  };
}

test.each([
  ["Dr. Imran", "Imran"],
  ["dr Drabu", "Drabu"],
  ["Drabu", "Drabu"],
])("the doctor %j has one title wherever the name is shown", async (typed, doctor) => {
  const panel = await openPanel({ cart: [xanax], account: nadia });
  // Recorded too soon, it asks for what is missing: nobody types the doctor behind the patient's name.
  await panel.record();
  // Nadia already fills the patient, so the doctor is the first blank field.
  expect(document.activeElement).toHaveProperty("placeholder", "Doctor name");
  await panel.type(1, typed);
  await panel.record();
  expect(panel.recorded()).toEqual({ patient: "Nadia", doctor, ref: "" });
});

test("a prescription stays within its sale, and never gets to the next customer's", async () => {
  const panel = await openPanel({ cart: [xanax] });
  for (const [place, text] of ["Bilal", "Imran", "RX-9"].entries()) await panel.type(place, text);
  await panel.record();
  // Another medicine of the same sale asks again, with what is known.
  await panel.fill({ cart: [xanax, { ...xanax, cartId: "2" }] });
  // The second line is copied from the unrecorded medicine, so it waits. With still no customer,
  // the kept prescription matches and fills the fields.
  expect(panel.typed()).toEqual(["Bilal", "Imran", "RX-9"]);
  await panel.fill({ account: nadia });
  // The customer id went from undefined to 7, so what was kept no longer matches: the patient
  // falls back to the account's name, the others to blank.
  expect(panel.typed()).toEqual(["Nadia", "", ""]);

  // The customer id is undefined again, as it was when Bilal was typed, so only emptying the
  // sale's prescription can leave these fields blank.
  await panel.fill({ ...EMPTY_SALE, cart: [xanax] });
  expect(panel.typed()).toEqual(["", "", ""]);
});
