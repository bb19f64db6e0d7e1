import type { ComponentProps, ReactNode } from "react";
import { Card } from "../Card";
import { Page } from "../Page";
import { DesignerToolbar } from "./DesignerToolbar";

interface Props extends Pick<ComponentProps<typeof Page>, "title" | "subtitle"> {
  toolbar: ComponentProps<typeof DesignerToolbar>;
  /** The designs to choose from. */
  templates: ReactNode;
  /** Stays in view below them. */
  footer?: ReactNode;
  /** The canvas, and the settings of the design. */
  children: ReactNode;
}

/** A screen on which the shop looks at designs and makes its own of them. */
export function DesignerPage({ title, subtitle, toolbar, templates, footer, children }: Props) {
  return (
    <Page
      title={title}
      subtitle={subtitle}
      actions={
        <div className="max-w-[50vw]">
          <DesignerToolbar {...toolbar} />
        </div>
      }
    >
      <div className="designer-columns">
        <Card title="Templates" className="flex max-h-96 min-h-0 flex-col lg:max-h-none">
          <div className="-mx-3.5 min-h-0 flex-1 overflow-y-auto px-3.5">{templates}</div>
          {footer && <footer className="-mx-3.5 border-t border-line px-3.5 pt-2.5">{footer}</footer>}
        </Card>
        {children}
      </div>
    </Page>
  );
}
