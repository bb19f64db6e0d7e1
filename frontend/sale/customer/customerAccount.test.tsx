// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import type { PosRight } from "../../../shared/people/roles";
import type { SessionUser } from "../../../shared/records/account";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { AuthContext } from "../../core/auth";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { useShop } from "../../core/shopServer/useShop";
import { openScreen, signedIn } from "../../core/testing/openScreen";
import { renderHook } from "../../core/testing/renderHook";
import { saleIn } from "../draft/saleDraft";
import { accountFigures } from "./accountFigures";
import { CustomerAccountPanel } from "./CustomerAccountPanel";

/**
 * The id is that of `ALI` and of the ledger row in `openPanel`, so this account and the stored
 * customer are one person.
 */
const ali = { customerId: "1", name: "Ali", phone: "03001234567", credit: true, paid: "", creditLimit: 0 };
const monthly = (months: string, markup: string) => ({ installment: { months, markup } });

// In the second case 100 of 1,000 is paid, which leaves 900. A markup of 10 percent adds 90, so
// 990 goes on account in 3 installments of 330. In the first, 2,500 for a bill of 2,000 puts
// nothing on account, and the balance doesn't fall below 0 either. In the last, dues of 8,000
// under a limit of 10,000 leave room for 2,000, and the bill is 3,000.
test.each([
  [{ paid: "2500" }, 2000, 0, { onAccount: 0, balanceAfter: 0 }],
  [{ ...monthly("3", "10"), paid: "100" }, 1000, 0, { onAccount: 990, plan: { markup: 90, monthly: 330 } }],
  [{ ...monthly("3", "10"), paid: "1000" }, 1000, 0, { planProblem: "The advance must be less than the bill." }],
  [monthly("61", ""), 1000, 0, { planProblem: "Enter 1 to 60 installments." }],
  [{ creditLimit: 10_000 }, 3000, 8000, { limitProblem: expect.stringContaining("Rs. 2,000 more can go on account") }],
])("an account with %j, a bill of %d and dues of %d", (changes, bill, due, expected) => {
  // Only the fields that a case names are compared, so each case can be about one figure or one
  // problem.
  expect(accountFigures({ ...ali, ...changes }, bill, due)).toMatchObject(expected);
});

const customer = (id: number, name: string, phone: string) => ({ id, name, phone, status: "Active" });
const ALI = customer(1, "Ali", "03001234567");

/**
 * Opens the panel over a shop whose ledger has one row for customer 1: 900 owed, less `paid`. By
 * default he owes 900, and 1,400 paid makes an advance of 500. The bill itself is 0, so it adds
 * nothing to these sums.
 */
async function openPanel(
  account: CustomerAccountDraft | null,
  customers = [ALI],
  drafts = new DraftStore(),
  user: Partial<SessionUser> = {},
  paid = 0,
  rights: Partial<Record<PosRight, boolean>> = {},
) {
  // A mock that only records. The `account` prop stays what the test has passed, so a panel opened
  // with null still has no customer after one was chosen.
  const setAccount = vi.fn();
  const screen = await openScreen(
    <TabDrafts value={drafts}>
      <CustomerAccountPanel
        account={account}
        setAccount={setAccount}
        bill={0}
        cashier="Sana"
        focusSearch={() => undefined}
      />
    </TabDrafts>,
    {
      stored: {
        pos_customers: customers,
        pos_ledger_txns: [
          { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", debit: 900, credit: paid },
        ],
      },
      posPermissions: { canReceivePayment: true, canCreditSale: true, ...rights },
      user,
    },
  );
  return { ...screen, setAccount };
}

// The hint depends on both flags: it names the Credit tick only to a role that may sell on credit,
// and goes away once the bill is on credit.
test.each([
  [false, true, "Not used for this bill: tick Credit to pay with it."],
  [false, false, "Not used for this bill."],
  [true, true, undefined],
])("an advance, bought on credit: %s, by a role that may sell so: %s, says %s", async (credit, canCreditSale, text) => {
  const { texts } = await openPanel({ ...ali, credit }, [ALI], undefined, {}, 1_400, { canCreditSale });
  expect(texts("p").filter((each) => each.startsWith("Rs. 500") || each.startsWith("Not used"))).toEqual([
    "Rs. 500 advance",
    ...(text ? [text] : []),
  ]);
});

test("money under Receive stays until its own payment is saved or given up, whatever else is recovered", async () => {
  /** What the shop server has done, by its request, and what it answers to the next one. */
  const paid = new Map<string, number>();
  // Steers the next answers: "lost" leaves a submitted payment pending with its outcome unknown,
  // any other text refuses, and empty lets it through.
  let fault = "";
  let pending: { requestId: string; kind: string; canWithdraw: true; amount?: number } | null = null;
  const customer = async (request: { op: string; action?: { requestId: string; amount: number } }) => {
    const { requestId = "", amount = 0 } = request.action ?? {};
    if (request.op === "status") return { ok: true, data: { pending } };
    // The amount is kept with the pending request but not yet counted as paid. Only a later retry
    // books it, under the same request id, and a withdrawal drops it.
    if (request.op === "submit" && fault === "lost") {
      pending = { requestId, kind: "receive", canWithdraw: true, amount };
      return { ok: false, error: "No answer.", code: "OUTCOME_UNKNOWN" };
    }
    if (request.op === "retry" && pending?.amount) paid.set(pending.requestId, pending.amount);
    if (request.op === "retry" || request.op === "withdraw") pending = null;
    if (fault) return { ok: false, error: fault };
    if (request.op === "submit") paid.set(requestId, amount);
    return { ok: true, data: {} };
  };
  vi.stubGlobal("posCounter", { customer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const { notices, press, type, field, until } = await openPanel(ali, [ALI], undefined, { multiCounter: true });
  // A second user of the shop connection beside the panel. It gives the test `refresh` and the
  // recovery panel, which `CustomerAccountPanel` isn't asked for here.
  const link = await renderHook(
    () => useShop("accounts"),
    (screen) => <AuthContext value={signedIn({ user: { multiCounter: true } })}>{screen}</AuthContext>,
  );
  // Waits until the hook has caught up with the server: blocked exactly as long as a request is
  // pending.
  const free = () => until(() => expect(link.current.blocked).toBe(pending !== null));
  const end = async (name: "Recover change" | "Withdraw it") => {
    const panel = document.body.appendChild(document.createElement("div"));
    const root = createRoot(panel);
    await act(async () => root.render(<MemoryRouter>{link.current.panel}</MemoryRouter>));
    await press(name);
    await free();
    await act(async () => root.unmount());
    panel.remove();
  };
  const typed = () => field("Receive").value;
  await free();

  // A pending request of another kind blocks the payment before it leaves. Its recovery must not
  // empty the field, since the 200 typed there was never sent.
  pending = { requestId: "another", kind: "return", canWithdraw: true };
  await act(() => link.current.refresh());
  await type("Receive", "200");
  await press("Receive");
  expect([typed(), notices.splice(0)]).toEqual(["200", ["Refresh or recover customer accounts first."]]);
  await end("Recover change");
  expect(typed()).toBe("200");

  // A refusal is a known outcome, so `ReceivePayment` puts the payment back as typed and it can be
  // sent again.
  fault = "This customer was deleted.";
  await press("Receive");
  await until(() => expect(notices).toContain(fault));
  expect(typed()).toBe("200");

  // Each case has the button that ends the lost payment, its sum, what is typed meanwhile, and
  // what must be left in the field. After 350, the jump from "350896" back to "350" restores the
  // payment that has left, so its recovery empties the field. After 400, "5" and "50" are a new
  // payment with its own id, which the recovery doesn't touch.
  for (const [name, sum, since, left] of [
    ["Recover change", 200, [], ""],
    ["Withdraw it", 300, [], ""],
    // A scanner has typed a code behind it, and the screen has taken that out again.
    ["Recover change", 350, ["3508", "350896", "350"], ""],
    ["Recover change", 400, ["5", "50"], "50"],
  ] as const) {
    await type("Receive", String(sum));
    fault = "lost";
    await press("Receive");
    await until(() => expect(pending?.amount).toBe(sum));
    await act(() => link.current.refresh());
    // With the outcome unknown, the sum stays on show until the payment is recovered or withdrawn.
    expect(typed()).toBe(String(sum));
    fault = "";
    for (const text of since) await type("Receive", text);
    await end(name);
    await until(() => expect(typed()).toBe(left));
  }
  await press("Receive");
  // The 300 was withdrawn and the refused 200 wasn't booked, so 200 counts once. The 50 that
  // outlived the recovery goes out as a payment of its own.
  await until(() => expect([...paid.values()]).toEqual([200, 350, 400, 50]));
});

test("a payment is booked once, however often the button is pressed", async () => {
  const { shop, page, notices, find, type, until } = await openPanel(ali);
  await type("Receive", "1000");
  expect(page.textContent).toContain("Rs. 100 more than owed");
  await type("Receive", "500");
  expect(page.textContent).not.toContain("more than owed");
  const button = find<HTMLButtonElement>("button", "Receive");
  // Both clicks come in one go with nothing awaited between them, so the second can't rely on the
  // button having been drawn as busy.
  await act(async () => {
    button.click();
    button.click();
  });
  await until(() => expect(page.textContent).toContain("owes Rs. 400"));
  // The sale of 900 from `openPanel` and one payment. A second booking would make three rows.
  expect(shop.value("pos_ledger_txns")).toHaveLength(2);
  expect(shop.value("pos_cash_txns")).toMatchObject([{ amount: 500, direction: "in" }]);
  expect(notices).toEqual(["Rs. 500 received from Ali"]);
  expect(button.disabled).toBe(true);
});

/**
 * A symbol can't be mistaken for typed text, so it can stand among the texts to say when the
 * answer comes.
 */
const ANSWER = Symbol("the first payment has its answer");

// Each case lists what happens in the field, what it shows at the end, and the sum of a second
// payment. That sum defaults to the number left in the field, and 0 means there is none. Typing
// "50" and then "500" grows by one key and so is a new payment, though the sum is the same. Going
// from "500896" to "500" is a jump, which gives back the first payment, or an empty field if that
// is booked already.
test.each<[string, readonly (string | typeof ANSWER)[], string, number?]>([
  ["the next sum", ["2", "20", "200", ANSWER], "200"],
  ["the next sum, with Enter,", ["200", "Enter", ANSWER], "", 200],
  ["the same sum again", ["", "5", "50", "500", ANSWER], "500"],
  ["a scan", ["5008", "500896", "500", ANSWER], ""],
  ["a scan, while the answer comes", ["5008", ANSWER, "500896", "500"], ""],
  ["a scan whose first letter no number takes", [ANSWER, "1", "10", "500"], ""],
] as const)(
  "while a payment of 500 is on its way, %s goes into its field",
  async (_what, texts, typed, next = Number(typed)) => {
    const { shop, notices, press, type, key, field, until } = await openPanel(ali);
    const channel = window.posData as NonNullable<typeof window.posData>;
    const { requestAsync } = channel;
    let answer = () => {};
    const slow = new Promise<void>((resolve) => {
      answer = resolve;
    });
    // The write goes through at once and only its answer is held back, so the payment is in the
    // shop while the screen still waits.
    channel.requestAsync = async (request) => {
      const answered = await requestAsync(request);
      if (request.op === "patch") await slow;
      return answered;
    };
    await type("Receive", "500");
    await press("Receive");
    for (const text of texts) {
      if (text === "Enter") await key(text, field("Receive"));
      else if (text !== ANSWER) await type("Receive", text);
      else {
        answer();
        await until(() => expect(notices).toContain("Rs. 500 received from Ali"));
        // A payment that was queued with Enter starts only once the first is no longer busy, which
        // comes after the notice. The pause leaves time for it.
        await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
      }
    }
    expect(field("Receive").value).toBe(typed);
    // Sends what is left in the field. Where the field is empty this must add nothing, so a
    // payment queued with Enter isn't booked twice.
    await press("Receive");
    const sums = next === 0 ? [500] : [500, next];
    await until(() => expect(shop.value("pos_cash_txns")).toHaveLength(sums.length));
    // Both sides are sorted in the same way, so the order in which the rows are stored doesn't
    // matter.
    expect((shop.value("pos_cash_txns") as { amount: number }[]).map(({ amount }) => amount).sort()).toEqual(
      sums.sort(),
    );
  },
);

test("a payment that was recovered on another page isn't under Receive any more", async () => {
  const drafts = new DraftStore();
  // "L" is the id of the ledger row that `openPanel` stores. The draft therefore holds a payment
  // that is booked already, and the panel has to drop it on opening.
  saleIn(drafts).set("receiving", { id: "L", amount: "500", hasLeft: true });
  const { field } = await openPanel(ali, [ALI], drafts);
  expect(field("Receive").value).toBe("");
});

test("what has been changed of a customer counts for the open bill", async () => {
  // The account lacks the phone that the stored customer has. The panel fills it in and keeps the
  // 50 that was typed for this bill.
  const { setAccount } = await openPanel({ ...ali, phone: "", paid: "50" });
  expect(setAccount).toHaveBeenCalledExactlyOnceWith({ ...ali, paid: "50" });
});

test("a dealer who is taken off the bill leaves the wholesale rates on: the sale's own switch turns them off", async () => {
  const drafts = new DraftStore();
  saleIn(drafts).set("wholesale", true);
  const dealer = { dealer: true as const };
  // The account and the stored customer are both marked as dealer, so there is nothing to bring up
  // to date and the one call comes from the removal.
  const { press, setAccount } = await openPanel({ ...ali, ...dealer }, [{ ...ALI, ...dealer }], drafts);
  await press("Remove customer");
  expect(setAccount).toHaveBeenCalledExactlyOnceWith(null);
  expect(saleIn(drafts).get("wholesale")).toBe(true);
});

test("a new customer is on the bill once stored, and not at all when that fails", async () => {
  const { shop, notices, press, type, setAccount, until } = await openPanel(null);
  await press("Credit");
  // The digits land in the form's phone field and the name stays empty. So the first press is
  // refused for the name, and the second, with a name, for the short number.
  await type("Customer name or phone", " 0300 ");
  await press('New customer "0300"');
  await press("Add customer");
  await type("Name", "Bilal");
  await press("Add customer");
  expect(notices.splice(0)).toEqual(["Customer name is required", "Enter a valid 10 or 11 digit phone number"]);

  await type("Phone (03xx xxxxxxx)", "0300-7654321");
  // With writes stopped the save fails and nobody is put on the bill. The form keeps what was
  // typed, so the next press alone is enough.
  shop.stopWrites();
  await press("Add customer");
  await until(() => expect(notices).toHaveLength(1));
  expect(setAccount).not.toHaveBeenCalled();
  shop.stopWrites(false);
  await press("Add customer");
  await until(() => expect(setAccount).toHaveBeenCalled());
  expect(setAccount).toHaveBeenCalledExactlyOnceWith({
    customerId: "2",
    name: "Bilal",
    phone: "03007654321",
    credit: true,
    paid: "",
    creditLimit: 0,
  });
});

test("whoever is chosen while a new customer is being stored stays on the bill", async () => {
  const { shop, press, type, setAccount, until } = await openPanel(null);
  await press("Credit");
  await type("Customer name or phone", "Bilal");
  await press('New customer "Bilal"');
  await type("Phone (03xx xxxxxxx)", "0300-7654321");
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  let goOn = () => {};
  const slow = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Here the write itself waits, not just its answer, so the new customer is stored only after
  // somebody else has been chosen.
  channel.requestAsync = async (request) => {
    if (request.op === "patch") await slow;
    return requestAsync(request);
  };
  await press("Add customer");
  await press("Back");
  await type("Customer name or phone", "Ali");
  await press("owes Rs. 900");
  goOn();
  // The new customer is stored all the same. He just isn't put on the bill, and the pause below
  // gives a late choice time to show up.
  await until(() => expect(shop.value("pos_customers")).toHaveLength(2));
  await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(setAccount.mock.calls).toEqual([[expect.objectContaining({ name: "Ali" })]]);
});

test("Enter takes whoever has just this name, however many were stored before", async () => {
  const others = ["Raza", "Khan", "Shah", "Butt", "Awan", "Malik"];
  // Ids start at 2 because `ALI` has 1. He comes last in the list, so he can't be taken merely for
  // being first.
  const alis = others.map((name, place) => customer(place + 2, `Ali ${name}`, `0333123456${place}`));
  const { press, type, key, setAccount } = await openPanel(null, [...alis, ALI]);
  await press("Credit");
  await type("Customer name or phone", "ali");
  await key("Enter");
  expect(setAccount).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ customerId: "1", name: "Ali" }));
});

test("of two customers who are called so, Enter marks the first one, and takes him once it is pressed again", async () => {
  const aslams = ["Aslam bhai", "Aslam rickshaw"].map((name, place) => customer(place + 2, name, `0333123456${place}`));
  const { press, type, key, setAccount } = await openPanel(null, aslams);
  await press("Credit");
  await type("Customer name or phone", "aslam");
  await key("Enter");
  // Two names fit, so nobody is chosen yet and the focus stands on the first of them.
  expect([setAccount.mock.calls, document.activeElement?.textContent]).toEqual([
    [],
    expect.stringContaining("Aslam bhai"),
  ]);
  await key("ArrowUp");
  // One more letter leaves a single match, and then one Enter is enough.
  await type("Customer name or phone", "aslam r");
  await key("Enter");
  expect(setAccount).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: "Aslam rickshaw" }));
});

// Words count in either order, and so does a part of a hyphenated name, a customer's code or the
// last digits of a phone. Letters from the middle of a word, a village or a name with words too
// many choose nobody. The new customer form then opens with the typed text as name, and in the
// last case the phone is split off, which leaves "Bilal".
test.each([
  ["khan ab", "Abdul-Rehman Khan"],
  ["rehman", "Abdul-Rehman Khan"],
  ["c003", "Abdul-Rehman Khan"],
  ["4567", "Qasim"],
  ["قاسم", "محمد قاسم"],
  // Each is in somebody's name.
  ["asim", undefined],
  ["lahore", undefined],
  ["Qasim Shop 2", undefined],
  ["Bilal 0300-7654321", undefined, "Bilal"],
])(
  "by %s and Enter nobody is chosen but who is called so, or has that number",
  async (typed, chosen, added = typed) => {
    const known = [
      customer(1, "Qasim", "03001234567"),
      { ...customer(2, "محمد قاسم", "03111111111"), village: "Lahore" },
      customer(3, "Abdul-Rehman Khan", "03222222222"),
    ];
    const { press, type, key, setAccount, field } = await openPanel(null, known);
    await press("Credit");
    // Enter in the empty search must choose nobody. A call made here would show up in the list
    // checked below.
    await key("Enter");
    await type("Customer name or phone", typed);
    await key("Enter");
    expect(setAccount.mock.calls.map(([account]) => account.name)).toEqual(chosen ? [chosen] : []);
    if (!chosen) expect(field("Name").value).toBe(added);
  },
);

test("a new customer with the number of another is offered that one, and can be added all the same", async () => {
  // Two deleted customers, one with the number of `ALI` and one with a number of his own. Neither
  // has a ledger row, so their accounts are settled and they are not offered.
  const gone = ["0300 1234567", "0311 1234567"].map((phone, place) => ({
    ...customer(place + 2, "Omar", phone),
    deletedAt: "2026-01-01",
  }));
  const { shop, page, press, type, key, field, setAccount, until } = await openPanel(null, [ALI, ...gone]);
  await press("Credit");
  await type("Customer name or phone", "Bilal");
  await press('New customer "Bilal"');
  await type("Phone (03xx xxxxxxx)", "03111234567");
  expect(page.textContent).not.toContain("Omar");
  // The same number as 03001234567 without its leading 0, and still it has to find its owner.
  await type("Phone (03xx xxxxxxx)", "3001234567");
  expect(page.textContent).not.toContain("Omar");
  await key("Enter", field("Name"));
  expect(document.activeElement?.textContent).toMatch(/C001.*Ali/);
  // Enter has only moved the focus to the owner: the shop still has the three it began with.
  expect(shop.value("pos_customers")).toHaveLength(3);
  await press("Add anyway");
  await until(() => expect(setAccount).toHaveBeenCalled());
  expect(setAccount).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ customerId: "4", name: "Bilal" }));
});

test("a new customer with the number of somebody deleted can have the old account, and never hides what it owes", async () => {
  // Deleted with the 900 of `openPanel` still owed, so this account is open and the form offers to
  // put it back.
  const gone = { ...ALI, city: "Lahore", deletedAt: "2026-01-01" };
  const { shop, page, press, type, key, field, setAccount, until } = await openPanel(null, [gone]);
  const enter = async () => {
    await press("Credit");
    await type("Customer name or phone", "0300-1234567");
    await press('New customer "0300-1234567"');
    await type("Name", "Ali");
    expect(page.textContent).toContain("Ali has this number and was deleted, with Rs. 900 due.");
  };
  await enter();
  await press("Add anyway");
  await until(() => expect(shop.value("pos_customers")).toHaveLength(2));
  await until(() => expect(setAccount).toHaveBeenCalledOnce());

  // By now the number also belongs to the customer added above. He is listed before the deleted
  // one, so Enter lands on C002.
  await enter();
  await key("Enter", field("Name"));
  expect(document.activeElement?.textContent).toMatch(/C002.*Ali/);
  await press("Put back in the list");
  await until(() => expect(setAccount).toHaveBeenCalledTimes(2));
  expect(setAccount).toHaveBeenLastCalledWith(expect.objectContaining({ customerId: "1", name: "Ali", credit: true }));
  // The city shows that the old record itself came back, with the same id, and that the customer
  // added in between stays beside it.
  expect(shop.value("pos_customers")).toMatchObject([{ id: 1, city: "Lahore" }, { id: 2 }]);
  expect(JSON.stringify(shop.value("pos_customers"))).not.toContain("deletedAt");
});
