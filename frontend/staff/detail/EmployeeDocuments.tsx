/*
 * Shows a card for each kind of document, with a tick and the stored text if there is one, and
 * otherwise a hint to edit the employee. The stored value is only displayed: nothing here opens,
 * loads or changes a document.
 */
import { CircleCheck } from "lucide-react";
import type { Employee } from "../../../shared/records/staff";
import { Badge, Card } from "../../kit";

/**
 * Each field names a property of Employee, and as const keeps it literal, so that emp[field] is
 * checked by type. A further kind of document needs a line here and a text property in Employee.
 * An empty text counts as no document, just like undefined.
 */
const SLOTS = [
  { field: "cnicFrontDoc", title: "CNIC Front", description: "Front side of National ID card" },
  { field: "cnicBackDoc", title: "CNIC Back", description: "Back side of National ID card" },
  { field: "appointmentLetterDoc", title: "Appointment Letter", description: "Official appointment letter" },
  { field: "otherDocs", title: "Other Documents", description: "Any other relevant documents" },
] as const;

/** The papers that the shop has of an employee, by their names. */
export function EmployeeDocuments({ emp }: { emp: Employee }) {
  return (
    <section aria-label="Employee Documents" className="flex flex-col gap-2.5">
      <h2 className="font-strong text-page-ink">Employee Documents</h2>
      <div className="grid grid-cols-2 gap-2.5">
        {SLOTS.map(({ field, title, description }) => (
          <Card key={field} title={title} subtitle={description} actions={emp[field] && <Badge tone="good">✓</Badge>}>
            {emp[field] ? (
              <p title={emp[field]} className="flex items-center gap-2">
                <CircleCheck size={16} className="flex-none text-good" aria-hidden />
                <span className="truncate">{emp[field]}</span>
              </p>
            ) : (
              <div className="rounded-lg border border-dashed border-border py-4 text-center text-muted">
                <p>No document uploaded</p>
                <p className="text-sm">(Edit employee to add)</p>
              </div>
            )}
          </Card>
        ))}
      </div>
    </section>
  );
}
