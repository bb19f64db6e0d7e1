import { ArrowUpRight, type LucideIcon } from "lucide-react";
import { Button } from "../kit";

interface Props {
  icon: LucideIcon;
  children: string;
  onClick(): void;
}

/** Leads from a design to the screen where it can be changed. */
export function RedesignButton({ children, ...button }: Props) {
  return (
    <Button {...button}>
      {children}
      <ArrowUpRight aria-hidden />
    </Button>
  );
}
