// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter, useLocation } from "react-router";
import { expect, test } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import "../../core/testing/renderHook";
import { PrinterProblemHost } from "./PrinterProblemHost";
import { askAboutPrinter, openPrinterSettings } from "./printerQuestions";

/**
 * Puts the router's query string into the page, so that the test can read where a navigation led.
 */
const Address = () => <i>{useLocation().search}</i>;

test("the questions of several jobs are answered one by one, the oldest first", async () => {
  // No host is mounted yet, so the question is answered at once with a preview and the job isn't
  // left waiting.
  expect(await askAboutPrinter({ kind: "no-printer", job: "receipt" })).toEqual({ action: "preview" });

  const root = createRoot(document.body.appendChild(document.createElement("main")));
  // Access to the settings page has to be granted, or the dialog leaves out the button "Printer
  // settings" that is pressed below.
  const auth = { canAccessPage: () => true } as unknown as Auth;
  await act(async () =>
    root.render(
      <AuthContext value={auth}>
        <MemoryRouter>
          <PrinterProblemHost />
          <Address />
        </MemoryRouter>
      </AuthContext>,
    ),
  );
  const ask = (name: string) => askAboutPrinter({ kind: "printer-missing", job: "receipt", name });
  const answers: unknown[] = [];
  await act(async () => {
    // The promises aren't awaited here, because each one settles when its question is answered.
    // `answers` therefore grows in the order of the answers.
    for (const name of ["First", "Second", "Third"]) ask(name).then(({ action }) => answers.push([name, action]));
  });
  const press = async (name: string) => {
    const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === name);
    await act(async () => button?.click());
  };
  const question = () => document.querySelector('[role="dialog"]')?.textContent;

  expect(question()).toContain("First");
  await press("Try again");
  expect(question()).toContain("Second");
  await press("Printer settings");
  // The answer "settings" merely goes back to the job; the host navigates when it is told to
  // through this call.
  await act(async () => openPrinterSettings());
  expect(document.querySelector("i")?.textContent).toBe("?tab=printer");
  // Whoever signs out leaves no job waiting.
  await act(async () => root.unmount());
  // "Third" was still on show at the unmount, and the host's cleanup cancelled it.
  expect(answers).toEqual([
    ["First", "retry"],
    ["Second", "settings"],
    ["Third", "cancel"],
  ]);
});
