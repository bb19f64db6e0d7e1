import { useMemo, useState } from "react";
import type { FormProblem, TypedAttributes, TypedHeader, TypedProduct, VariantRow } from "./formTypes";
import { copyVariantRow, withSerials } from "./typedProduct";

type RowValues = Partial<Omit<VariantRow, "key" | "id">>;

interface FormState {
  typed: TypedProduct;
  /** Saved variants that were taken off the form; saving removes them from the shop. */
  removedIds: readonly number[];
  isDirty: boolean;
  problem?: FormProblem;
}

/** How the sections change what stands on the form. */
export interface FormEdits {
  patch(header: Partial<TypedHeader>): void;
  setExtra(extra: TypedAttributes): void;
  patchRow(key: string, values: RowValues): void;
  setAttribute(key: string, name: string, value: string): void;
  /** Changes every row. */
  patchRows(valuesOf: (row: VariantRow) => RowValues): void;
  /** Another row like the last one. */
  copyRow(): void;
  addSerials(serials: readonly string[]): void;
  /** Takes a row off the form. */
  dropRow(key: string): void;
}

/** What stands on the form, and what is wrong with it since the last attempt to save. Each edit settles the message. */
export function useTypedProduct(initial: () => TypedProduct) {
  const [state, setState] = useState<FormState>(() => ({ typed: initial(), removedIds: [], isDirty: false }));
  const [start] = useState(state.typed);

  // The same object all the time, so that a row is drawn anew only when it has changed itself.
  const edits = useMemo<FormEdits>(() => {
    const edit = (next: (known: FormState) => Partial<FormState>) =>
      setState((known) => ({ ...known, ...next(known), isDirty: true, problem: undefined }));
    const editTyped = (next: (typed: TypedProduct) => Partial<TypedProduct>) =>
      edit(({ typed }) => ({ typed: { ...typed, ...next(typed) } }));
    const editRows = (next: (rows: readonly VariantRow[]) => readonly VariantRow[]) =>
      editTyped(({ rows }) => ({ rows: next(rows) }));
    const editRow = (key: string, valuesOf: (row: VariantRow) => RowValues) =>
      editRows((rows) => rows.map((row) => (row.key === key ? { ...row, ...valuesOf(row) } : row)));

    return {
      patch: (header) => editTyped((typed) => ({ header: { ...typed.header, ...header } })),
      setExtra: (extra) => editTyped(() => ({ extra })),
      patchRow: (key, values) => editRow(key, () => values),
      setAttribute: (key, name, value) => editRow(key, ({ attrs }) => ({ attrs: { ...attrs, [name]: value } })),
      patchRows: (valuesOf) => editRows((rows) => rows.map((row) => ({ ...row, ...valuesOf(row) }))),
      copyRow: () => editRows((rows) => [...rows, ...rows.slice(-1).map(copyVariantRow)]),
      addSerials: (serials) => editRows((rows) => withSerials(rows, serials)),
      dropRow: (key) =>
        edit(({ typed, removedIds }) => {
          const id = typed.rows.find((row) => row.key === key)?.id;
          return {
            typed: { ...typed, rows: typed.rows.filter((row) => row.key !== key) },
            removedIds: id === undefined ? removedIds : [...removedIds, id],
          };
        }),
    };
  }, []);

  return {
    ...state,
    /** What stood on the form when it was opened. */
    start,
    edits,
    setProblem: (problem: FormProblem | undefined) => setState((known) => ({ ...known, problem })),
    /** Puts in place what saving has completed, such as generated codes. */
    setRows: (rows: readonly VariantRow[]) => setState((known) => ({ ...known, typed: { ...known.typed, rows } })),
    /** Nothing on the form is worth a question any more. */
    forget: () => setState((known) => ({ ...known, isDirty: false })),
  };
}
