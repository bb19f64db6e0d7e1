/*
 * Lets somebody match the columns of an uploaded sheet to the fields of the chosen module, with
 * the first values of each column underneath as a check. The wizard holds the file, sheet and
 * mapping, and every choice goes straight back to it, so this step keeps no state of its own.
 * SheetChoice comes above the fields, since the sheet and its header row decide which columns can
 * be chosen at all. The last button hands over to the row import for validation.
 */
import { type GridRow, HEADER_SEARCH_ROWS } from "../../../shared/import/importSheet";
import { columnFor, SKIP } from "../../../shared/import/matchColumns";
import { moduleFields } from "../../../shared/import/modules";
import { grouped } from "../../../shared/money/grouped";
import { useBusinessType } from "../../core/settings";
import { Button, Card, CardFooter, classes, SelectField } from "../../kit";
import type { ImportWizard } from "./useImportWizard";
import type { RowImport } from "./useRowImport";

/** Enough to see whether a column holds what its field is for. */
const SHOWN_ROWS = 5;

/** What a column does that no field of a record holds. */
const HINTS: Readonly<Record<string, string>> = {
  productGroup: "Rows with the same value become sizes of one product.",
  customerCode: "Tells who is in the shop already. New customers get the next free ID.",
};

/** Which column of the file holds which field. */
export function MappingStep({ wizard, rows }: { wizard: ImportWizard; rows: RowImport }) {
  const { file, sheet, mapping, module, goTo, assign } = wizard;
  // The fields depend on the kind of business as well as on the module, so two shops can see
  // different boxes for the same file.
  const fields = moduleFields(module, useBusinessType().id);
  const count = sheet.rows.length;
  // One wording for the subtitle, the note under the fields and the validate button, so that the
  // three agree: "1 row", "2 rows".
  const allRows = `${grouped(count)} ${count === 1 ? "row" : "rows"}`;
  // Cut from the start of the rows, so a place in this list is also the right place in
  // sheet.rowNumbers, which gives the keys below. A slice from elsewhere would need an offset
  // there.
  const shown = sheet.rows.slice(0, SHOWN_ROWS);

  return (
    <Card
      title="Map columns"
      subtitle={`${file.name} · ${allRows} detected`}
      actions={
        <Button size="sm" onClick={() => goTo(2)}>
          ← Change file
        </Button>
      }
    >
      <SheetChoice wizard={wizard} />
      <p className="mb-2.5 text-muted">
        Each box below is a field of the app. Under it, choose the column of your file that holds it; your data appears
        underneath. Fields your file does not have stay on Skip.
      </p>
      <div className="grid grid-cols-2 gap-2.5 sm:grid-cols-3 lg:grid-cols-5">
        {fields.map(({ key, label, required }) => {
          // Undefined when the field has no column. The select then shows SKIP, and choosing that
          // entry passes SKIP to assign like any header.
          const column = columnFor(mapping, key);
          // Only a required field can be missing. Its box then shows an error in place of the
          // sample values, whereas an optional field without a column shows a dash.
          const isMissing = required && column === undefined;
          return (
            <div key={key} className="min-w-0 rounded-xl border border-line p-2">
              <SelectField
                label={label}
                required={required}
                value={column ?? SKIP}
                error={isMissing && "Choose a column"}
                hint={HINTS[key]}
                onChange={(chosen) => assign(key, chosen)}
                className="control-sm"
              >
                <option value={SKIP}>— Skip —</option>
                {sheet.headers.map((header) => (
                  <option key={header} value={header}>
                    {header}
                  </option>
                ))}
              </SelectField>
              <ul className={classes("mt-1.5 text-sm text-muted", isMissing && "hidden")}>
                {column === undefined ? (
                  <li>—</li>
                ) : (
                  shown.map((row, place) => (
                    <li
                      key={sheet.rowNumbers[place]}
                      title={row[column]}
                      dir="auto"
                      className="h-4.5 truncate text-left"
                    >
                      {row[column]}
                    </li>
                  ))
                )}
              </ul>
            </div>
          );
        })}
      </div>
      <p className="my-2.5 text-sm text-muted">{count > SHOWN_ROWS && `Showing first ${SHOWN_ROWS} of ${allRows}.`}</p>
      <CardFooter>
        <Button onClick={() => goTo(2)}>← Back</Button>
        <Button variant="main" busy={rows.isChecking} onClick={rows.validate}>
          {`Validate ${allRows} →`}
        </Button>
      </CardFooter>
    </Card>
  );
}

/** Which sheet of a workbook is read, and which of its rows names the columns. */
function SheetChoice({ wizard: { file, sheet, selectSheet, selectHeaderRow } }: { wizard: ImportWizard }) {
  // A sheet can come without raw rows. The empty grid then simply hides the choice of the header
  // row.
  const { grid = [], headerRow = 0 } = sheet;
  // With a single sheet and fewer than two raw rows there is nothing to choose between, so not
  // even the empty frame is drawn.
  if (grid.length < 2 && file.sheets.length < 2) return null;
  // The header row is kept as a place in the grid, counted from 0, while the label shows the row's
  // own number: if the first grid row has number 3, its option reads "Row 3" and has the value 0.
  // Select values are strings, hence the conversion both ways. Only the first HEADER_SEARCH_ROWS
  // rows are offered.
  return (
    <div className="mb-2.5 grid gap-2.5 sm:grid-cols-2">
      {file.sheets.length > 1 && (
        <SelectField
          label="Sheet"
          hint={`This workbook has ${file.sheets.length} sheets with data.`}
          value={sheet.name}
          onChange={selectSheet}
        >
          {file.sheets.map(({ name, rows }) => (
            <option key={name} value={name}>
              {`${name} (${grouped(rows.length)} rows)`}
            </option>
          ))}
        </SelectField>
      )}
      {grid.length > 1 && (
        <SelectField
          label="Column names are in"
          value={String(headerRow)}
          onChange={(row) => selectHeaderRow(Number(row))}
        >
          {grid.slice(0, HEADER_SEARCH_ROWS).map((row, place) => (
            <option key={row.number} value={place}>
              {`Row ${row.number}: ${previewOf(row)}`}
            </option>
          ))}
        </SelectField>
      )}
    </div>
  );
}

/**
 * Empty cells go before the first three are taken, so blank columns at the left don't use up the
 * preview: "", "Name", "", "Price", "Cost", "Unit" gives "Name | Price | Cost". The whole is cut
 * at 70 characters to keep the option short.
 */
const previewOf = ({ cells }: GridRow): string => cells.filter(Boolean).slice(0, 3).join(" | ").slice(0, 70);
