import { Lock, Pencil } from "lucide-react";
import { Button, Card } from "../../kit";

interface Props {
  name: string;
  /** It is one that the shop saved, and no ready-made one. */
  isSaved: boolean;
  onEdit(): void;
}

/** Stands in the place of the properties while a design is only looked at. */
export function ReadOnlyTemplatePanel({ name, isSaved, onEdit }: Props) {
  return (
    <Card title={isSaved ? "Saved copy" : "Template is protected"} subtitle={name} icon={Lock} className="min-w-0">
      <p className="mb-3 text-muted">
        {isSaved
          ? "Edit this saved copy and use Save changes to update it. Choose Copy only when you want another template."
          : "Templates cannot be overwritten. Make an editable copy, change its label size, fields or fonts, then use Save as Copy to create a new template. Choose the default for printing in Settings > Barcode."}
      </p>
      <Button variant="main" icon={Pencil} className="w-full" onClick={onEdit}>
        {isSaved ? "Edit saved copy" : "Make editable copy"}
      </Button>
    </Card>
  );
}
