/*
 * Shows one log entry in a card: who acted and when, what was done, and a table of the values
 * before and after. The wording comes from the helpers in `activityText`, while this component
 * decides which fields and notes appear.
 */
import { FileText } from "lucide-react";
import type { ShownActivity } from "../../../shared/bridge/activityMethods";
import { formatDateTime, readableId } from "../../core/text/format";
import { Button, type Column, ConfirmationCard, DottedTexts, Table } from "../../kit";
import {
  activityDetails,
  actorPlace,
  type ChangedField,
  entityLabel,
  humanLabel,
  isSession,
  summaryLine,
} from "./activityText";

/**
 * `readableId` changes the shown name only. The raw `field` serves as the row key, so it has to be
 * unique within an entry.
 */
const COLUMNS: readonly Column<ChangedField>[] = [
  { key: "field", title: "Field", wrap: true, cell: ({ field }) => readableId(field) },
  { key: "before", title: "Before", wrap: true, cell: ({ before }) => <span className="text-bad">{before}</span> },
  { key: "after", title: "After", wrap: true, cell: ({ after }) => <span className="text-good">{after}</span> },
];

interface Props {
  entry: ShownActivity;
  onClose(): void;
}

/** One entry of the activity log with every field that it changed. */
export function ActivityDetails({ entry, onClose }: Props) {
  const hidden = isSession(entry) ? ["Reference", "Name"] : ["Reference"];
  // Filtering comes before `fields.length` is looked at. An entry whose sole field is "Reference"
  // thus counts as empty and shows the "No field-level values" note, unless it is a session entry,
  // which goes without that note.
  const fields = activityDetails(entry).filter(({ field }) => !hidden.includes(field));
  return (
    <ConfirmationCard
      title={entityLabel(entry)}
      description={
        <DottedTexts texts={[entry.userName || "System", ...actorPlace(entry), formatDateTime(entry.createdAt)]} />
      }
      icon={FileText}
      tone="info"
      wide
      scrollBody
      onCancel={onClose}
      actions={<Button onClick={onClose}>Close</Button>}
    >
      <p className="font-strong">{isSession(entry) ? summaryLine(entry) : humanLabel(entry.action)}</p>
      {entry.roleInferred && (
        <p className="text-sm text-muted">
          Role shown from the current user account; this older entry did not store the role.
        </p>
      )}
      {fields.length > 0 && (
        <Table label="Changed fields" columns={COLUMNS} rows={fields} rowKey={({ field }) => field} />
      )}
      {fields.length === 0 && !isSession(entry) && (
        <p className="text-muted">No field-level values were recorded for this entry.</p>
      )}
    </ConfirmationCard>
  );
}
