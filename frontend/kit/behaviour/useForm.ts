import { type FormEvent, useState } from "react";
import { flushSync } from "react-dom";

/** What is wrong with each field; what isn't wrong is left out or false. */
export type Problems<Values> = { [Name in keyof Values]?: string | false | null };

/** What a field component takes of a form. */
interface FieldOfForm<Value> {
  value: Value;
  onChange(value: Value): void;
  error: string | false | null | undefined;
}

export interface Form<Values> {
  values: Values;
  change(changes: Partial<Values>): void;
  /** For a field component: `<TextField label="Name" {...form.field("name")} />`. */
  field<Name extends keyof Values>(name: Name): FieldOfForm<Values[Name]>;
  /** Something else stands in the form than at first. */
  isDirty: boolean;
  /** Shows what only the attempt to save could find, such as a name that is taken. */
  showProblems(problems: Problems<Values>): void;
  /** For a form that stays open after a save: it goes on from what is stored now. */
  restart(values: Values): void;
  /** For `<form onSubmit>`: saves when nothing is wrong, and otherwise leads to the first wrong field. */
  submit(save: () => void): (event: FormEvent<HTMLFormElement>) => void;
}

const nothingWrong = () => ({});

/** Leads to the first field that says by itself that it is wrong; answers whether there is one. */
export function goToWrongField(area: Element | null): boolean {
  const wrong = area?.querySelector<HTMLElement>('[aria-invalid="true"]');
  wrong?.focus();
  return Boolean(wrong);
}

/** What stands in a form, and a table of checks that says what is wrong with it. */
export function useForm<Values extends object>(
  initial: Values,
  check: (values: Values) => Problems<Values> = nothingWrong,
): Form<Values> {
  const [start, setStart] = useState(initial);
  const [values, setValues] = useState(start);
  const [problems, showProblems] = useState<Problems<Values>>({});

  const change = (changes: Partial<Values>) => {
    setValues((known) => ({ ...known, ...changes }));
    // A message stands until its field is touched.
    const settled = Object.fromEntries(Object.keys(changes).map((name) => [name, null]));
    showProblems((shown) => ({ ...shown, ...settled }));
  };

  return {
    values,
    change,
    field: (name) => ({
      value: values[name],
      onChange: (value) => change({ [name]: value } as unknown as Partial<Values>),
      error: problems[name],
    }),
    isDirty: (Object.keys(values) as (keyof Values)[]).some((name) => values[name] !== start[name]),
    showProblems,
    restart(stored) {
      setStart(stored);
      setValues(stored);
    },
    submit: (save) => (event) => {
      event.preventDefault();
      // A dialog can stand in another form, which has nothing to do with it.
      event.stopPropagation();
      // The messages must be on the page before one of their fields can take the focus.
      flushSync(() => showProblems(check(values)));
      if (!goToWrongField(event.currentTarget)) save();
    },
  };
}
