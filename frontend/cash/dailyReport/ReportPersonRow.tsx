import { Trash2 } from "lucide-react";
import { Button, IconButton, Switch } from "../../kit";

interface Props {
  name: string;
  /** Where the report goes, or that nobody knows yet. */
  contact: string;
  /** How many reports the person gets. */
  note: string;
  isOn: boolean;
  onSwitch(): void;
  switchName: string;
  onAccess(): void;
  accessName: string;
  /** Missing for the owner, who stays. */
  onRemove?(): void;
  removeName?: string;
  busy: boolean;
}

/** One who gets the day's report, in the list of an e-mail's or of WhatsApp's. */
export function ReportPersonRow({ name, contact, note, isOn, busy, ...person }: Props) {
  return (
    <li className="flex items-center gap-3 border-b border-line py-2 last:border-0">
      <div className="min-w-0 flex-1">
        <p className="flex items-baseline gap-2">
          <span className="truncate font-strong" title={name}>
            {name}
          </span>
          <span className="flex-none text-sm text-muted">{note}</span>
        </p>
        <p className="truncate text-sm text-muted" title={contact}>
          {contact}
        </p>
      </div>
      <div className="w-18 flex-none">
        <Switch
          label={isOn ? "ON" : "OFF"}
          name={person.switchName}
          checked={isOn}
          disabled={busy}
          onChange={person.onSwitch}
        />
      </div>
      <Button size="sm" aria-label={person.accessName} title={note} disabled={busy} onClick={person.onAccess}>
        Access
      </Button>
      <span className="w-7 flex-none">
        {person.onRemove && (
          <IconButton icon={Trash2} label={person.removeName ?? "Remove"} disabled={busy} onClick={person.onRemove} />
        )}
      </span>
    </li>
  );
}
