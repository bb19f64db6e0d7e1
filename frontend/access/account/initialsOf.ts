/** For an account without initials of its own. */
export function initialsOf(name: string): string {
  const letters = name
    .trim()
    .split(/\s+/)
    .map((word) => Array.from(word)[0] ?? "");
  return letters.slice(0, 2).join("").toUpperCase() || "?";
}
