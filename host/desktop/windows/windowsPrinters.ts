import { Refusal } from "../../../shared/refusal";
import type { Printers } from "../types";
import { type AskWindows, askWindows } from "./askWindows";
import { HelperEnded } from "./helperProcess";

/** A driver that says nothing for so long waits for somebody who sits at another window, or for nobody at all. */
const ANSWER_LIMIT = 60_000;
/** Where these printers' documents go, Windows asks at each of them. */
const FILE_PORTS = ["PORTPROMPT:", "FILE:"];

/** The printers of Windows. */
export function createWindowsPrinters(ask: AskWindows = askWindows): Printers {
  const list = () => ask("listPrinters", [], ANSWER_LIMIT).catch(asRefusal);

  /** The queue of a printer that is off takes documents too, and would print them all when it is switched on. */
  async function usable(asked: string | null): Promise<string> {
    const printer = (await list()).find(({ name, isDefault }) => (asked === null ? isDefault : name === asked));
    if (!printer) {
      throw new Refusal(asked === null ? "This PC has no default printer." : "The printer is not installed.");
    }
    if (FILE_PORTS.includes(printer.port.toUpperCase())) {
      throw new Refusal("This printer makes files, not paper: choose another one in Settings → Printer.");
    }
    if (printer.isOff) throw new Refusal("The printer is switched off or unplugged.");
    return printer.name;
  }

  return {
    list: async () => (await list()).map(({ name }) => name),
    async heldHeight(printer, page) {
      return ask("heldHeight", [await usable(printer), page], ANSWER_LIMIT).catch(asRefusal);
    },
    async printPdf(printer, pdf, title) {
      // A year's sales take longer than a receipt.
      const limit = ANSWER_LIMIT + pdf.length / 50;
      await ask("printDocument", [await usable(printer), pdf, title], limit).catch(asRefusal);
    },
    async sendRaw(printer, bytes) {
      await ask("sendRaw", [await usable(printer), bytes], ANSWER_LIMIT).catch(asRefusal);
    },
    async openSettings() {
      if (await ask("openTarget", ["ms-settings:printers"], ANSWER_LIMIT)) return;
      throw new Refusal("Windows didn't open the settings of its printers.");
    },
  };
}

function asRefusal(error: unknown): never {
  if (!(error instanceof HelperEnded)) throw error;
  throw new Refusal("The printer's driver doesn't answer. Switch the printer off and on, then try again.");
}
