import { Pencil, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "../IconButton";

interface Props {
  /** Whose row it is, for screen readers. */
  name: string;
  onEdit(): void;
  onDelete(): void;
  className?: string;
  /** What else can be done with the record: it stands between the two. */
  children?: ReactNode;
}

/** Changes and deletes the record of a row, at its end. */
export function RowButtons({ name, onEdit, onDelete, className, children }: Props) {
  return (
    <>
      <IconButton icon={Pencil} title="Edit" label={`Edit ${name}`} className={className} onClick={onEdit} />
      {children}
      <IconButton icon={Trash2} title="Delete" label={`Delete ${name}`} className={className} onClick={onDelete} />
    </>
  );
}
