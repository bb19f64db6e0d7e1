/** What a form shows of a stored record. What that lacks stands as in a new one. */
export function storedFields<Fields extends object>(blank: Fields, record: Partial<Fields> | undefined): Fields {
  const names = Object.keys(blank) as (keyof Fields)[];
  return Object.fromEntries(names.map((name) => [name, record?.[name] ?? blank[name]])) as Fields;
}
