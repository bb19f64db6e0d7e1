// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer } from "../../shared/bridge/counterChannel";
import type { PairingView } from "../../shared/bridge/pairingOperations";
import type { CertificateStatus, ServerStatus } from "../../shared/bridge/serverOperations";
import { openScreen } from "../core/testing/openScreen";
import { ShopServerPanels } from ".";
import { ShopElsewhere } from "./elsewhere/ShopElsewhere";
import { guideSteps } from "./guide/guideSteps";
import { CounterPairing } from "./pairing/CounterPairing";
import { CounterPairingPanel } from "./pairing/CounterPairingPanel";

/**
 * Keyed by `method.op`, or by the method alone for a request without an op, such as `status`. An
 * object is the data of a successful answer. A function gives the whole answer and runs at each
 * request, so a test can refuse a request or change what it tells halfway.
 */
type Answers = Record<string, object | (() => CounterAnswer)>;

/** The server PC, whose host answers as told; everything else is accepted. */
async function openServerPc(answers: Answers, panel = <ShopServerPanels />) {
  // Collects, in order, the requests that the pattern below does not count as reads, so a test can
  // compare the whole list exactly however often the panels read.
  const asked: object[] = [];
  const answer = (method: string) => async (request: { op?: string } | undefined) => {
    const told = answers[request?.op ? `${method}.${request.op}` : method];
    // The pattern matches anywhere in the op and ignores case: `pairingPending` and `owner` stay
    // out of `asked`, while `pairingApprove` and `provision` go in. A request without an op counts
    // as `status` and stays out too. A new acting op whose name contains one of these words would
    // go unrecorded.
    if (!/status|addresses|List|available|Pending|owner/i.test(request?.op ?? "status")) asked.push(request as object);
    return typeof told === "function" ? told() : { ok: true, data: told ?? {} };
  };
  // Only these become functions on `posCounter`; a panel that calls a further method needs its
  // name here.
  const methods = ["status", "syncStatus", "pairing", "server", "serverTls", "users", "upgrade"];
  vi.stubGlobal("posCounter", Object.fromEntries(methods.map((name) => [name, answer(name)])));
  vi.stubGlobal("posDesktop", { setupRole: async () => ({ role: "server" }) });
  // Runs after a failed test too, so the stubs do not reach the next test.
  onTestFinished(() => void vi.unstubAllGlobals());
  const screen = await openScreen(panel);
  // Some forms appear only once the first answers are in. After this wait a test can type at once,
  // but a `panel` handed in has to show a form.
  await screen.until(() => screen.find("form", ""));
  return { ...screen, asked };
}

// The columns are a name, the server and certificate status, whether there is an owner, and parts
// of the title and button text expected of the next step. `undefined` at the end means that the
// step must have no button. An `absent` background service holds the guide at its step even with a
// configured database and an owner, while an `unavailable` one lets it pass on.
test.each<[string, ServerStatus, CertificateStatus, boolean, string, string | undefined]>([
  ["a new PC", {}, {}, false, "Run the shop server in the background", undefined],
  ["no service", { windowsService: "unavailable" }, {}, false, "Database settings", "Open this step"],
  ["a service", { windowsService: "absent", configured: true }, {}, true, "Run the shop server", "Install background"],
  [
    "no certificate",
    { windowsService: "unavailable", configured: true, phase: "stopped" },
    {},
    true,
    "Shop certificate",
    "Open this step",
  ],
  [
    "a stopped server",
    { windowsService: "unavailable", configured: true, phase: "failed" },
    { configured: true },
    true,
    "Start the shop server",
    "Start shop server",
  ],
])("the guide leads on from %s", (_name, server, certificate, hasOwner, title, button) => {
  // `find` takes the first step that is `To do`, so a step wrongly left open earlier in the list
  // fails the row by its title.
  const next = guideSteps({ server, certificate, isPaired: false, hasOwner }).find(({ state }) => state === "To do");
  expect(next?.title).toContain(title);
  if (button) expect(next?.button ? next.button.text : undefined).toContain(button);
  else expect(next?.button).toBeFalsy();
});

test("settings that can't be are not sent, and nobody gives an owner who is there already another password", async () => {
  // Read through a function, so the name set during `provision` shows at the next read. Empty data
  // means that there is no owner yet.
  let owner = {};
  const { asked, type, press, texts, until } = await openServerPc({
    "server.owner": () => ({ ok: true, data: owner }),
    "server.status": { phase: "stopped", configured: true, revision: 2, port: 8443, windowsService: "unavailable" },
    "server.provision": () => {
      // Made in another window meanwhile.
      owner = { username: "amina" };
      return { ok: false, error: "The set-up of the owner is already complete." };
    },
  });
  // 1023 lies just below the range and 65535 is its upper end. The first is stopped in the form
  // with an alert and no request; the second is sent, as a number and with the revision 2 that the
  // status gave.
  await type("Private HTTPS port", "1023");
  await press("Verify and save");
  expect([asked, texts('[role="alert"]')]).toEqual([[], ["Enter a port from 1024 to 65535."]]);
  await type("Private HTTPS port", "65535");
  await press("Verify and save");
  expect(asked).toEqual([{ op: "configureBuiltIn", port: 65_535, expectedRevision: 2 }]);

  await type("Owner username", " nadia ");
  await type("New owner password", "secret");
  await press("Prepare initial shop owner");
  expect(asked.at(-1)).toEqual({ op: "provision", username: "nadia", password: "secret" });
  // The refusal does not tell the name. `OwnerForm` announces a change after a refusal too, so the
  // owner is read again and the name takes the place of the form, while the alert stays.
  await until(() => expect(texts('[role="alert"]')).toEqual(["The set-up of the owner is already complete."]));
  expect(texts('[aria-current="step"]')[0]).toContain("4. Shop certificate");
  expect(texts("p")).toContain("Server administrator: amina, with the password given when it was made");
  expect(texts("button")).not.toContain("Prepare initial shop owner");
});

test("whoever opens the page of a stopped server is led to start it again, not to make another owner", async () => {
  // No answer is set for `server.owner`, so a read of it would give empty data. The guide must get
  // past the owner step all the same.
  const { asked, press, texts } = await openServerPc({
    "server.status": { phase: "stopped", configured: true, port: 8443, windowsService: "unavailable" },
    "serverTls.status": { configured: true, host: "192.168.1.10" },
    status: { configured: true },
  });
  expect(texts('[aria-current="step"]')[0]).toContain("5. Start the shop server");
  await press("Start shop server");
  // The whole list is compared, so a `provision` sent on the way would fail here.
  expect(asked).toEqual([{ op: "start" }]);
});

test("a server is trusted only after its code was compared", async () => {
  // `pairing.status` reads this variable at each request; assigning to it plays the host's change
  // of state.
  let view: PairingView = {};
  const answers = { "pairing.status": () => ({ ok: true, data: view }), "pairing.configure": { code: "AAAA-BBBB" } };
  const { asked, type, press, texts, until } = await openServerPc(answers, <CounterPairing />);
  const url = "https://192.168.1.10:8443";
  await type("Shop server address", ` ${url} `);
  await press("Connect and compare the server code");
  expect(texts('[role="dialog"]')[0]).toContain("AAAA-BBBB");
  await press("No, it is different");
  // The first `configure` carries no code: it only fetches the one to compare. Answering that it
  // is different sends nothing more, and the address goes out without the spaces typed around it.
  expect(asked).toEqual([{ op: "configure", url }]);

  await press("Connect and compare the server code");
  // Set before the press, because the status read after the confirmation must already show the
  // trusted server.
  view = { trusted: true, url };
  await press("Yes, the codes match");
  // Only this second `configure` carries the code, which is what tells the host that it was
  // compared.
  expect(asked.at(-1)).toEqual({ op: "configure", url, code: "AAAA-BBBB" });
  await until(() => expect(texts("p")).toContain(`Verified server: ${url}`));
});

test("the server PC compares the code of its own server itself, and asks about any other", async () => {
  const url = "https://192.168.1.10:8443";
  // First unlike the server's own `comparisonCode`, AAAA-BBBB, so the person is asked. Once it is
  // set to the same value, the next press sends the confirming `configure` with no dialog between.
  let code = "CCCC-DDDD";
  const { asked, press, texts, until, page } = await openServerPc(
    {
      "server.status": { phase: "running", configured: true, port: 8443, url },
      "serverTls.status": { configured: true, comparisonCode: "AAAA-BBBB" },
      "pairing.configure": () => ({ ok: true, data: { code } }),
    },
    <CounterPairing />,
  );
  // The address is filled in from `server.status`, which arrives after the form is drawn.
  await until(() => expect(page.querySelector<HTMLInputElement>("form input")?.value).toBe(url));
  await press("Connect and compare the server code");
  expect(texts('[role="dialog"]')[0]).toContain("CCCC-DDDD");
  await press("No, it is different");
  code = "AAAA-BBBB";
  await press("Connect and compare the server code");
  await until(() => expect(asked.at(-1)).toEqual({ op: "configure", url, code }));
  expect(texts('[role="dialog"]')).toEqual([]);
});

test("a compared server that answers no more is looked for again, also while an approval is on its way", async () => {
  const [old, url] = ["https://192.168.1.10:8443", "https://192.168.1.20:8443"];
  const asking: PairingView = { trusted: true, url: old, approvalCode: "265444", approvalCounterId: "Till" };
  // Both the status and the `available` answer hang on this: as long as its `url` is the old
  // address the server does not answer, and after the swap it does.
  let view = asking;
  const { asked, press, texts, until } = await openServerPc(
    {
      "pairing.status": () => ({ ok: true, data: view }),
      "pairing.available": () =>
        view.url === old
          ? { ok: false, error: "No answer.", code: "NO_ANSWER" }
          : { ok: true, data: { availableCounters: [] } },
      "pairing.discover": { servers: [{ url, code: "AAAA-BBBB" }] },
      "pairing.configure": { code: "AAAA-BBBB" },
    },
    <CounterPairingPanel purpose="new PC" />,
  );
  await press("Find the shop server on this network");
  // The text of this button runs the address and the code together with no space between them.
  await press(`${url}Server code AAAA-BBBB — it must match the server PC`);
  await press("Connect");
  // Only the address changes. The approval code 265444 stays, so the last line can check that the
  // pending approval outlives the move to the new server.
  view = { ...asking, url };
  await press("Yes, the codes match");
  expect(asked.at(-1)).toEqual({ op: "configure", url, code: "AAAA-BBBB" });
  await until(() => expect(texts("button")).not.toContain("Find the shop server on this network"));
  expect(texts("p")).toEqual(expect.arrayContaining([`Verified server: ${url}`, "265444"]));
});

test("the server PC finds its own address and code already typed, and a new counter asks for no server", async () => {
  const url = "https://192.168.1.10:8443";
  // A mock function, so that the end of the test can tell whether the status was asked for at all.
  const server = vi.fn(() => ({ ok: true as const, data: { phase: "running", configured: true, port: 8443, url } }));
  const asking: PairingView = { trusted: true, url, approvalCode: "265444", approvalCounterId: "Main PC" };
  const { asked, page, press, until } = await openServerPc({
    "server.status": server,
    "server.pairingPending": { requests: [{ requestId: "r1", counterId: "Main PC", createdAt: "2026-03-09T10:00Z" }] },
    "pairing.status": asking,
  });
  await until(() => expect(page.querySelector<HTMLInputElement>("#counter-pairing form input")?.value).toBe(url));
  // Nobody types a code: the waiting request has the same counter name as this PC's own pairing,
  // and the 265444 sent with the approval comes from `pairing.status`.
  await press("Approve");
  expect(asked).toContainEqual({ op: "pairingApprove", requestId: "r1", code: "265444" });

  // Forgets the calls made by the first screen but keeps the answer, so the check below counts
  // only what follows.
  server.mockClear();
  await openServerPc({ "server.status": server }, <CounterPairingPanel purpose="new PC" />);
  expect(server).not.toHaveBeenCalled();
});

test("the old PC of a shop that has a new server PC becomes its counter", async () => {
  const asked: object[] = [];
  const view: PairingView = { trusted: true, approvalCounterId: "Old PC", adminSignedIn: true };
  // Answers `status` with the view and any other op with a finished phase; only `begin` is
  // recorded.
  const pairing = async (request: { op: string }) => {
    if (request.op === "begin") asked.push(request);
    return { ok: true, data: request.op === "status" ? view : { phase: "complete" } };
  };
  const upgrade = async () => ({ ok: true, data: { available: true, stage: "idle" } });
  // There is no `server` method here, unlike on the server PC of the other tests.
  vi.stubGlobal("posCounter", { pairing, upgrade, status: async () => ({ ok: true, data: {} }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { press, texts, until } = await openScreen(<ShopServerPanels />);
  await until(() => expect(texts("button")).toContain("Start upgrade"));
  await press("Connect to the shop server");
  await until(() => expect(texts("button")).toContain("Connect this PC"));
  await press("Connect this PC");
  // Further fields of the request are let through, but there must be exactly one `begin`. Its
  // counter name comes from `approvalCounterId`.
  expect(asked).toMatchObject([{ op: "begin", counterId: "Old PC" }]);
  await until(() => expect(texts("button")).toEqual(["Log out"]));
});

test("an approval that has run out is asked for again", async () => {
  const server = { trusted: true, url: "https://192.168.1.10:8443" };
  // Runs out 100 ms from now by the real clock, so the panel is first seen with a valid approval
  // and then without one.
  const adminExpiresAt = new Date(Date.now() + 100).toISOString();
  let view: PairingView = { ...server, approvalCounterId: "Till", adminSignedIn: true, adminExpiresAt };
  // The first read gives the signed-in view and each later one the bare server. `data` is taken
  // before `view` is replaced; the other way round the approval would never be seen.
  const status = () => {
    const data = view;
    view = server;
    return { ok: true as const, data };
  };
  const { texts, until } = await openServerPc({ "pairing.status": status }, <CounterPairing />);
  await until(() =>
    expect(texts('[role="status"]')).toContain("The approval expired. Ask the administrator for approval again."),
  );
  expect(texts("button")).toContain("Ask the administrator for approval");
});

// Both rows save a certificate in the same way; only the phase of the server decides the second
// sentence.
test.each([
  ["running", "The shop server goes on and takes it over within a minute."],
  ["stopped", "The shop server has not been started."],
])("a new certificate of a %s server says what becomes of it", async (phase, sentence) => {
  const { press, texts, until } = await openServerPc({
    "server.status": { phase, configured: true, port: 8443, windowsService: "unavailable" },
    "serverTls.status": { configured: true, host: "192.168.1.10" },
  });
  await press("Renew shop certificate");
  await until(() => expect(texts('[role="status"]')).toContain(`Shop certificate saved. ${sentence}`));
});

test("whoever says that the shop is not elsewhere reads first what to do with the other server", async () => {
  const asked: object[] = [];
  // `isElsewhere` stays true until a request other than `elsewhere` has been recorded, so
  // `stayHere` itself settles the question for later reads.
  const server = async (request: { op: string }) => {
    if (request.op !== "elsewhere") asked.push(request);
    return { ok: true, data: { isElsewhere: asked.length === 0 } };
  };
  vi.stubGlobal("posCounter", { server });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { find, press, texts, until, notices } = await openScreen(<ShopElsewhere />);
  await until(() => find("[role=dialog]", "Is the shop on another PC now?"));
  // Later: the question stays above the page.
  await press("Close dialog (Cancel)");
  await press("Answer");
  await press("No, it is here");
  // The first "no" sends nothing; it only brings up the advice about the other server. The request
  // goes out with the second confirmation.
  expect([asked, texts("[role=dialog] h2")]).toEqual([[], ["Stop the other shop server first"]]);
  await press("The shop goes on here");
  expect([asked, notices.length, texts("[role=alert]")]).toEqual([[{ op: "stayHere" }], 1, []]);
});
