/*
 * Lets somebody assign source tables to kinds of record and their columns to fields. The mappings
 * live in the choice state: a MappingGroup reports a partial change, TableMappings merges it into
 * the mapping at that index, and the new list comes back through props. The chosen source table
 * supplies the column names, so another table clears the columns and the primary key, and another
 * target clears the columns and brings its own required fields.
 */
import { Plus } from "lucide-react";
import {
  FIELD_HINTS,
  MAPPED_FIELDS,
  type MappedEntity,
  openReferences,
  REFERENCES,
} from "../../../shared/import/entityWords";
import type { ImportPreview, SentMapping } from "../../../shared/import/importProtocol";
import { Button, Card, SelectField } from "../../kit";
import type { ImportChoiceState } from "./useImportChoice";

interface Props {
  preview: ImportPreview;
  choice: ImportChoiceState;
  busy: boolean;
}

/**
 * Object.keys gives plain strings, hence the cast. The order of MAPPED_FIELDS is also the order of
 * the options under "Becomes".
 */
const ENTITIES = Object.keys(MAPPED_FIELDS) as MappedEntity[];

/**
 * The required list has to match the target, so both begin as product and later change together.
 * It is copied so that a mapping does not share its array with MAPPED_FIELDS. The random id keeps
 * two mappings of the same table apart, as React keys and in the selection.
 */
const newMapping = (): SentMapping => ({
  id: `manual-${crypto.randomUUID()}`,
  sourceTable: "",
  targetEntity: "product",
  idColumn: "",
  columns: {},
  required: [...MAPPED_FIELDS.product.required],
});

/** What the tables of an unknown program are, as somebody who knows it says. */
export function TableMappings({ preview, choice, busy }: Props) {
  const { mappings, selected, change } = choice;
  // The merge is shallow: a changed columns or references object replaces the old one whole, so
  // callers pass it complete.
  const update = (index: number, changes: Partial<SentMapping>) => {
    const next = mappings.map((mapping, place) => (place === index ? { ...mapping, ...changes } : mapping));
    const id = mappings[index]?.id;
    // Whoever says what a table holds wants it.
    const isNew = changes.sourceTable && id && !selected.includes(id);
    // Both parts go in one call, because change spreads its argument over the choice of this
    // render: a second call in the same event would put back what the first had changed.
    change({ mappings: next, ...(isNew && { selected: [...selected, id] }) });
  };
  return (
    <Card
      title="Table mappings"
      subtitle="Map money columns containing rupees (for example 125.50). Amounts will be saved in paisa."
      actions={
        <Button size="sm" icon={Plus} disabled={busy} onClick={() => change({ mappings: [...mappings, newMapping()] })}>
          Add table mapping
        </Button>
      }
    >
      <div className="grid gap-2.5">
        {mappings.map((mapping, index) => (
          <MappingGroup
            key={mapping.id}
            number={index + 1}
            mapping={mapping}
            preview={preview}
            busy={busy}
            onChange={(changes) => update(index, changes)}
          />
        ))}
      </div>
    </Card>
  );
}

interface GroupProps {
  number: number;
  mapping: SentMapping;
  preview: ImportPreview;
  busy: boolean;
  onChange(changes: Partial<SentMapping>): void;
}

function MappingGroup({ number, mapping, preview: { tables }, busy, onChange }: GroupProps) {
  const { sourceTable, targetEntity, idColumn, columns, references = {} } = mapping;
  // Undefined until a table is chosen; the column lists then offer only their empty option.
  const source = tables.find(({ name }) => name === sourceTable);
  const { fields, required } = MAPPED_FIELDS[targetEntity as MappedEntity];
  const mapped = (field: string) => Object.hasOwn(columns, field);
  const open = openReferences(mapping);

  // Choosing the empty option removes the key instead of storing "". From { category: "CAT" },
  // map("category", "") leaves {}, so mapped("category") turns false and the selector for its
  // related table goes away.
  const map = (field: string, column: string) => {
    const { [field]: _, ...others } = columns;
    onChange({ columns: column ? { ...others, [field]: column } : others });
  };
  // Blocked tables cannot be chosen as a source, yet the selectors for related tables below still
  // list them.
  const readable = tables.filter(({ blockedReason }) => !blockedReason);
  return (
    <fieldset disabled={busy} aria-label={`Table mapping ${number}`} className="rounded-xl border border-line p-2.5">
      <div className="grid grid-cols-2 gap-2.5 sm:grid-cols-3 lg:grid-cols-5">
        <NameChoice
          label="Source table"
          value={sourceTable}
          none="Source table"
          names={readable.map(({ name }) => name)}
          onChange={(name) => onChange({ sourceTable: name, columns: {}, idColumn: "" })}
        />
        <SelectField
          label="Becomes"
          value={targetEntity}
          onChange={(entity: MappedEntity) =>
            onChange({ targetEntity: entity, columns: {}, required: [...MAPPED_FIELDS[entity].required] })
          }
        >
          {ENTITIES.map((entity) => (
            <option key={entity}>{entity}</option>
          ))}
        </SelectField>
        <NameChoice
          label="Primary key"
          value={idColumn}
          none="Choose column"
          names={source?.columns}
          onChange={(column) => onChange({ idColumn: column })}
        />
        {fields.map((field) => (
          <NameChoice
            key={field}
            label={field}
            required={(required as readonly string[]).includes(field)}
            hint={FIELD_HINTS[targetEntity as MappedEntity]?.[field]}
            value={mapped(field) ? (columns[field] ?? "") : ""}
            none="Leave empty"
            names={source?.columns}
            onChange={(column) => map(field, column)}
          />
        ))}
        {REFERENCES.filter(mapped).map((field) => (
          <NameChoice
            key={`refers ${field}`}
            label={`${field} refers to source table`}
            error={open.includes(field) && "Without it, the old numbers would be taken for your own."}
            value={references[field] ?? ""}
            none={field === "category" ? "None: it holds the name" : "Choose related table"}
            names={tables.map(({ name }) => name)}
            onChange={(table) => onChange({ references: { ...references, [field]: table } })}
          />
        ))}
      </div>
    </fieldset>
  );
}

interface NameProps {
  label: string;
  required?: boolean;
  hint?: string;
  error?: string | false;
  value: string;
  /** What stands there while nothing is chosen. */
  none: string;
  names?: readonly string[];
  onChange(name: string): void;
}

/**
 * An empty string stands for no choice: its option shows the text of `none`, and choosing it calls
 * onChange with "". The other props go to SelectField unchanged.
 */
function NameChoice({ none, names = [], ...field }: NameProps) {
  return (
    <SelectField {...field}>
      <option value="">{none}</option>
      {names.map((name) => (
        <option key={name} value={name}>
          {name}
        </option>
      ))}
    </SelectField>
  );
}
