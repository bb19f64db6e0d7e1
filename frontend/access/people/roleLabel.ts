const ROLE_LABELS: ReadonlyMap<string | undefined, string> = new Map([
  ["admin", "Administrator"],
  ["manager", "Manager"],
  ["cashier", "Cashier"],
  ["custom", "Custom user"],
]);

/** What a role, in lower case, is called on the screens. */
export function roleLabel(role: string | undefined): string {
  return ROLE_LABELS.get(role) ?? role ?? "";
}
