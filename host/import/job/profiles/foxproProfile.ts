/*
 * Assembles the import profile for one FoxPro source. The shop is read first, because the
 * warnings, the mappings and the later preparation all draw on that one result. Besides returning
 * the profile, it changes the source it was given: warnings are appended to those already there
 * and the shop preview is set.
 */
import type { ImportSource } from "../../sources/importSource";
import type { Fields, ImportProfile } from "../importProfile";
import { readTable } from "../sourceColumns";
import { foxproMappings } from "./foxproMappings";
import { type FoxproShop, prepareFoxpro, type ReadingOptions, readFoxproShop } from "./foxproShop";
import { hasColumn } from "./foxproTables";

/**
 * A counter-sale program in FoxPro. Its shops have renamed tables and added columns, so that the mappings are made for
 * each source.
 */
export async function foxproProfile(source: ImportSource, options: ReadingOptions): Promise<ImportProfile> {
  const shop = await readFoxproShop(source, options);
  source.warnings.push(...notes(source, shop));
  source.shopPreview = await readShopDetails(source, options);
  return {
    id: "foxpro",
    label: "FoxPro Counter Sale",
    mappings: foxproMappings(source, shop),
    // The first argument is ignored: the mappings and lookups belong to the source read above.
    prepare: (_, importOptions) => prepareFoxpro(source, shop, importOptions),
  };
}

function notes(source: ImportSource, { tables, accounts }: FoxproShop): string[] {
  const { products, movements } = tables;
  // An empty returns table calls for no warning.
  const hasReturns = source.tables.some(({ name, rowCount }) => name === "NSLR" && rowCount > 0);
  // Each entry is either a message or the falsy value of a condition that failed; the filter at
  // the end keeps the strings.
  const found = [
    products?.codePage === "windows-1252" &&
      hasColumn(products, "FNAMEU") &&
      "This backup contains Urdu names, but its saved text setting is English. Check View sample; if Urdu letters look wrong, select Urdu / Arabic under Text language before importing.",
    accounts.invalidMovements > 0 &&
      `${movements?.name}: ${accounts.invalidMovements} invalid balance amounts kept in raw archive`,
    hasReturns && "Sale returns retained in raw archive: source does not identify original sale links reliably",
    tables.accounts && !accounts.hasGroups && "Account groups could not be identified; accounts retained as raw data",
  ];
  return found.filter((note) => typeof note === "string");
}

/** The first row has the shop's name in English letters, the second one in Urdu. */
async function readShopDetails(source: ImportSource, { checkCancelled }: ReadingOptions) {
  const rows: Fields[] = [];
  for await (const read of readTable(source, "OWN", checkCancelled)) {
    rows.push({ name: read("COMPANY"), address: read("CADR") });
    // Two rows are all that is used, so the reading stops there.
    if (rows.length === 2) break;
  }
  const [english, urdu] = rows;
  const text = (value: unknown) => String(value ?? "");
  // Without any row there is no preview at all; without a second row the Urdu name is an empty
  // string.
  return english && { name: text(english.name), address: text(english.address), urduName: text(urdu?.name) };
}
