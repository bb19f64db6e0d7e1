/*
 * Lets the reader narrow the activity log by role, staff member, activity, dates and unread state.
 * Nothing is stored here: `choice` supplies the shown values, and an edit calls `onChoose` with
 * the changed key alone, which the caller has to merge with the rest.
 */
import { ListFilter } from "lucide-react";
import type { ActivityPage } from "../../../shared/bridge/activityMethods";
import { Card, Checkbox, DateField, SelectField } from "../../kit";
import { humanLabel } from "./activityText";
import type { ActivityChoice } from "./useActivityLog";

/**
 * "unknown" is missing here because its option carries a text of its own instead of one from
 * `humanLabel`.
 */
const ROLES = ["admin", "manager", "cashier", "custom"];
const ACTIONS = [
  "created",
  "edited",
  "deleted",
  "quantity-changed",
  "price-changed",
  "stock-adjusted",
  "settings-changed",
  "login",
  "logout",
  "manual-discount",
  "sale-voided-or-returned",
  "backup",
  "history-cleared",
];

interface Props {
  choice: ActivityChoice;
  onChoose(changes: Partial<ActivityChoice>): void;
  users: ActivityPage["users"];
}

export function ActivityFilters({ choice, onChoose, users }: Props) {
  // Ties a control to one key of the choice: with `field("role")`, picking "cashier" calls
  // `onChoose({ role: "cashier" })`. `unreadOnly` is excluded because its checkbox deals in
  // booleans and these controls in strings.
  const field = (name: Exclude<keyof ActivityChoice, "unreadOnly">) => ({
    value: choice[name],
    onChange: (value: string) => onChoose({ [name]: value }),
  });
  return (
    <Card
      title="Filters"
      icon={ListFilter}
      actions={
        <Checkbox label="Unread only" checked={choice.unreadOnly} onChange={(unreadOnly) => onChoose({ unreadOnly })} />
      }
    >
      <div className="grid grid-cols-3 gap-2.5 lg:grid-cols-5">
        <SelectField label="Role" {...field("role")}>
          <option value="">All roles</option>
          {ROLES.map(labelledOption)}
          <option value="unknown">Role not recorded</option>
        </SelectField>
        <SelectField label="Staff member" {...field("userId")}>
          <option value="">All staff</option>
          {users.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </SelectField>
        <SelectField label="Activity" {...field("action")}>
          <option value="">All activities</option>
          {ACTIONS.map(labelledOption)}
        </SelectField>
        <DateField label="From date" {...field("from")} />
        <DateField label="To date" {...field("to")} />
      </div>
    </Card>
  );
}

/**
 * Handed straight to `map`, so the key is set here. The value stays the raw name, such as
 * "price-changed", and only the visible text goes through `humanLabel`.
 */
const labelledOption = (name: string) => (
  <option key={name} value={name}>
    {humanLabel(name)}
  </option>
);
