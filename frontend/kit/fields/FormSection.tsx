import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classes } from "../classes";

/** The heading of a card that lays out its own body. */
export function FormCardTitle({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) {
  return (
    <h2 className="flex items-center gap-2 font-strong">
      <Icon size={16} className="flex-none text-accent" aria-hidden />
      {children}
    </h2>
  );
}

interface Props extends Omit<ComponentProps<"section">, "title"> {
  icon: LucideIcon;
  title: ReactNode;
}

/** Fields of a form that belong together. */
export function FormSection({ icon, title, className, children, ...section }: Props) {
  return (
    <section {...section} className={classes("form-section", className)}>
      <FormCardTitle icon={icon}>{title}</FormCardTitle>
      {children}
    </section>
  );
}
