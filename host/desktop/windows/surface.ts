import koffi from "koffi";
import type { PageSize } from "../../../shared/bridge/printMethods";
import { bestPaper, isSameSize } from "../bestPaper";
import { withPrinter } from "./spooler";

const winspool = koffi.load("winspool.drv");
const documentProperties = winspool.func(
  "int DocumentPropertiesW(void *window, void *printer, const char16_t *name, _Out_ uint8_t *settings, const uint8_t *wanted, uint32_t mode)",
);
const deviceCapabilities = winspool.func(
  "int DeviceCapabilitiesW(const char16_t *name, const char16_t *port, uint16_t what, _Out_ uint8_t *answer, void *settings)",
);
const gdi = koffi.load("gdi32.dll");
const createSurface = gdi.func(
  "void *CreateDCW(const char16_t *driver, const char16_t *name, void *port, const uint8_t *settings)",
);
const deleteSurface = gdi.func("bool DeleteDC(void *surface)");
const measure = gdi.func("int GetDeviceCaps(void *surface, int what)");

const PAPER_NUMBERS = 2;
const PAPER_SIZES = 3;
const GIVE = 2;
const TAKE = 8;

/** Where a printer's settings have these; lengths are tenths of a millimetre. */
const FIELDS = 72;
const DIRECTION = 76;
const NUMBER = 78;
const HEIGHT = 80;
const WIDTH = 82;
const HAS_DIRECTION = 0x1;
const UPRIGHT = 1;
const HAS_NUMBER = 0x2;
const HAS_SIZE = 0x4 | 0x8;
const HAS_PAPER_NAME = 0x10000;
const LONGEST = 3_270;

/** Receipts and labels are narrower. */
const NARROWEST_SHEET = 140;

/** A paper of the driver, by the number that it has there. */
interface NumberedPaper extends PageSize {
  number: number;
}

/** What a printer draws a page on. */
export interface Surface {
  handle: unknown;
  /** Millimetres. */
  paper: PageSize;
  /** To an inch. */
  dots: { across: number; down: number };
  /** Dots on each side of which the printer can use none. */
  edge: { left: number; top: number };
  /** Millimetres from the first to the last line that the printer can use. */
  usableHeight: number;
  close(): void;
}

/** The paper of exactly this size where the printer has it or can be told of it, else its own that suits the page best. */
export function surfaceFor(name: string, page: PageSize): Surface {
  const papers = papersOf(name);
  const usual = settingsOf(name);
  const usualPaper = papers.find(({ number }) => number === usual.readInt16LE(NUMBER));
  // Told of a receipt's paper, an office printer would wait until somebody puts a strip into its tray.
  if (page.width < NARROWEST_SHEET && usualPaper && usualPaper.width >= NARROWEST_SHEET) return open(name, usual);

  const exact = open(name, settingsOf(name, papers.find((paper) => isSameSize(paper, page)) ?? page));
  if (isSameSize(exact.paper, page)) return exact;
  exact.close();
  return open(name, settingsOf(name, bestPaper(papers, page)));
}

function papersOf(name: string): NumberedPaper[] {
  const ask = (what: number, answer: Buffer | null) => deviceCapabilities(name, null, what, answer, null);
  const count = Math.max(0, ask(PAPER_NUMBERS, null));
  const numbers = Buffer.alloc(count * 2);
  const sizes = Buffer.alloc(count * 8);
  ask(PAPER_NUMBERS, numbers);
  ask(PAPER_SIZES, sizes);
  return Array.from({ length: count }, (_, index) => ({
    number: numbers.readInt16LE(index * 2),
    width: sizes.readInt32LE(index * 8) / 10,
    height: sizes.readInt32LE(index * 8 + 4) / 10,
  }));
}

/** The printer's usual settings, but for the paper. */
function settingsOf(name: string, paper?: PageSize & Partial<NumberedPaper>): Buffer {
  return withPrinter(name, (printer) => {
    const ask = (answer: Buffer | null, wanted: Buffer | null, mode: number): number =>
      documentProperties(null, printer, name, answer, wanted, mode);
    const settings = Buffer.alloc(Math.max(0, ask(null, null, 0)));
    if (ask(settings, null, GIVE) < 0) throw new Error(`The driver of ${name} doesn't give its settings.`);
    if (!paper) return settings;

    const fields = settings.readUInt32LE(FIELDS) & ~(HAS_PAPER_NAME | HAS_SIZE);
    settings.writeInt32LE(fields | HAS_DIRECTION | HAS_NUMBER | (paper.number ? 0 : HAS_SIZE), FIELDS);
    settings.writeInt16LE(UPRIGHT, DIRECTION);
    settings.writeInt16LE(paper.number ?? 0, NUMBER);
    settings.writeInt16LE(Math.round(Math.min(paper.height, LONGEST) * 10), HEIGHT);
    settings.writeInt16LE(Math.round(paper.width * 10), WIDTH);
    ask(settings, Buffer.from(settings), TAKE | GIVE);
    return settings;
  });
}

const DOTS_TO_INCH = [88, 90] as const;
const PAPER_DOTS = [110, 111] as const;
const EDGE_DOTS = [112, 113] as const;
const USABLE_DOWN = 10;

function open(name: string, settings: Buffer): Surface {
  const handle = createSurface(null, name, null, settings);
  if (!handle) throw new Error(`The driver of ${name} can't be opened.`);
  const both = ([across, down]: readonly [number, number]) => [measure(handle, across), measure(handle, down)] as const;
  const [across, down] = both(DOTS_TO_INCH);
  const [width, height] = both(PAPER_DOTS);
  const [left, top] = both(EDGE_DOTS);
  return {
    handle,
    paper: { width: (width / across) * 25.4, height: (height / down) * 25.4 },
    dots: { across, down },
    edge: { left, top },
    usableHeight: (measure(handle, USABLE_DOWN) / down) * 25.4,
    close: () => deleteSurface(handle),
  };
}
