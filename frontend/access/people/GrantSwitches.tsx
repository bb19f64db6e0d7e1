import type { Grants } from "../../../shared/people/roles";
import { Switch } from "../../kit";

/** Something that a role may or may not do, as it is stored and as it is shown. */
export interface Right {
  name: string;
  label: string;
  description?: string;
}

interface Props {
  rights: readonly Right[];
  grants: Grants;
  disabled?: boolean;
  onChange(name: string, granted: boolean): void;
}

export function GrantSwitches({ rights, grants, disabled, onChange }: Props) {
  return (
    <div className="grid gap-x-10 gap-y-3 md:grid-cols-2">
      {rights.map(({ name, label, description }) => (
        <Switch
          key={name}
          label={label}
          hint={description}
          checked={grants[name] === true}
          disabled={disabled}
          onChange={(granted) => onChange(name, granted)}
        />
      ))}
    </div>
  );
}
