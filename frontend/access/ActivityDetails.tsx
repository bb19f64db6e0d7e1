/*
 * Shows a single activity entry in a card: who did it, when, and a before/after table of the
 * changed fields. The wording comes from the activityText helpers, and the rows are filtered here
 * before the table is drawn. Entries for which isSession holds are treated apart: their summary
 * line becomes the heading, and they get no message when there are no fields left.
 */
import { FileText } from "lucide-react";
import type { ShownActivity } from "../../shared/bridge/activityMethods";
import { formatDateTime, readableId } from "../core/format";
import { Button, ConfirmationCard, ds } from "../frame/kit";
import {
  activityDetails,
  actorRole,
  type ChangedField,
  entityLabel,
  humanLabel,
  isSession,
  summaryLine,
} from "./activityText";

interface Props {
  entry: ShownActivity;
  onClose(): void;
}

/** One entry of the activity log with every field that it changed. */
export function ActivityDetails({ entry, onClose }: Props) {
  // These rows are dropped from the table. A session entry loses Name as well as Reference, while
  // other entries keep Name.
  const hidden = isSession(entry) ? ["Reference", "Name"] : ["Reference"];
  // Filtering comes before the length checks below, so an entry whose sole field is Reference
  // counts as having none and shows the message instead of an empty table.
  const fields = activityDetails(entry).filter(({ field }) => !hidden.includes(field));
  return (
    <ConfirmationCard
      title={entityLabel(entry)}
      description={[entry.userName || "System", actorRole(entry), formatDateTime(entry.createdAt)].join(" · ")}
      icon={FileText}
      tone="info"
      wide
      scrollBody
      onCancel={onClose}
      actions={
        <Button className="btn-popup" onClick={onClose}>
          Close
        </Button>
      }
    >
      <div className="grid gap-2.5">
        <p className={ds.sectionTitle}>{isSession(entry) ? summaryLine(entry) : humanLabel(entry.action)}</p>
        {entry.roleInferred && (
          <p className="text-sm text-muted">
            Role shown from the current user account; this older entry did not store the role.
          </p>
        )}
        {fields.length > 0 && <FieldTable fields={fields} />}
        {fields.length === 0 && !isSession(entry) && (
          <p className="text-muted">No field-level values were recorded for this entry.</p>
        )}
      </div>
    </ConfirmationCard>
  );
}

/**
 * The raw field name is the React key, so it has to be unique within an entry; only the visible
 * label goes through readableId.
 */
function FieldTable({ fields }: { fields: readonly ChangedField[] }) {
  const cell = `${ds.tableTd} py-1.5 align-top wrap-anywhere`;
  return (
    <table className="w-full table-fixed">
      <thead>
        <tr>
          {["Field", "Before", "After"].map((title) => (
            <th key={title} scope="col" className={ds.tableTh}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {fields.map(({ field, before, after }) => (
          <tr key={field}>
            <td className={cell}>{readableId(field)}</td>
            <td className={`${cell} text-bad`}>{before}</td>
            <td className={`${cell} text-good`}>{after}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
