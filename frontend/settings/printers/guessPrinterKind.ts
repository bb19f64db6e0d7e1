/** Parts of the names under which receipt and label printers install themselves. */
const THERMAL = [
  /thermal|receipt|xprinter|rongta|zjiang|gprinter|bixolon|tsc|zebra|label|barcode|citizen/i,
  /\bpos\b|pos-?\d|srp-?\d|tsp\s?\d|tm-?[tu]\d|ct-?s\d|star\s?micronics/i,
  /\b(?:xp|rp|tp|gp)-?\d|\b(?:zd|gk)\d/i,
];

/** The same for office printers, and for those that write files. */
const SHEET = [
  /laserjet|deskjet|officejet|pixma|canon|brother|ecotank|workforce|inkjet|laser|samsung|xerox|ricoh|kyocera/i,
  /lexmark|pantum|onenote|\b(?:hp|pdf|xps)\b|\b(?:hl|dcp|mfc)-|epson\s?l\d|\bl\d{3,4}\b/i,
];

/** Whether a printer takes rolls or sheets, as far as its name says. */
export function guessPrinterKind(name: string): "thermal" | "sheet" | "unknown" {
  const matches = (patterns: readonly RegExp[]) => patterns.some((pattern) => pattern.test(name));
  if (name.trim() === "Default Printer") return "unknown";
  if (matches(THERMAL)) return "thermal";
  return matches(SHEET) ? "sheet" : "unknown";
}
