import { Pencil, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "../IconButton";

interface Props {
  /** Whose row it is, for screen readers. */
  name: string;
  /** What the row is, where its name alone doesn't say so. */
  what?: string;
  /** Otherwise it can't be deleted now. */
  mayDelete?: boolean;
  onEdit(): void;
  onDelete(): void;
  className?: string;
  /** What else can be done with the record: it stands between the two. */
  children?: ReactNode;
}

/** Changes and deletes the record of a row, at its end. */
export function RowButtons({ name, what, mayDelete = true, onEdit, onDelete, className, children }: Props) {
  const [edit, remove] = ["Edit", "Delete"].map((verb) => (what ? `${verb} ${what}` : verb)) as [string, string];
  return (
    <>
      <IconButton icon={Pencil} title={edit} label={`${edit} ${name}`} className={className} onClick={onEdit} />
      {children}
      <IconButton
        icon={Trash2}
        title={remove}
        label={`${remove} ${name}`}
        disabled={!mayDelete}
        className={className}
        onClick={onDelete}
      />
    </>
  );
}
