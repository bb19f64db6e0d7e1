/*
 * Draws an employee's initials on a small tile whose colour is worked out from the id, so that a
 * changed name leaves the colour alone.
 */
import type { Employee } from "../../../shared/records/staff";

/**
 * Another order or number of colours would give employees different ones.
 */
const AVATAR_COLORS = ["blue", "emerald", "violet", "amber", "rose", "cyan", "fuchsia", "orange"] as const;

/**
 * Two words at most count: "one two three" gives "OT".
 */
const avatarInitials = (name: string) =>
  name
    .split(" ")
    .slice(0, 2)
    .map((word) => word.charAt(0))
    .join("")
    .toUpperCase();

function avatarColor(id: string) {
  // The id "a1" gives 97 + 49 = 146, and 146 % 8 = 2 picks "violet".
  const sum = [...id].reduce((total, character) => total + character.charCodeAt(0), 0);
  return AVATAR_COLORS[sum % AVATAR_COLORS.length];
}

/** The initials of an employee on a colour that stays theirs. */
export function Avatar({ employee: { id, name } }: { employee: Pick<Employee, "id" | "name"> }) {
  return (
    <span aria-hidden className={`icon-tile icon-tile-sm font-strong tone tone-${avatarColor(id)} tone-tile`}>
      {avatarInitials(name)}
    </span>
  );
}
