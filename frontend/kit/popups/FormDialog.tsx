import { type ComponentProps, useId, useRef, useState } from "react";
import { useDirtyGuard } from "../behaviour/unsavedChanges";
import type { Action } from "../behaviour/useAction";
import type { Form } from "../behaviour/useForm";
import { ErrorLine } from "../fields/ErrorLine";
import { useScansKeptOut } from "../scanner/useScansKeptOut";
import { FormPopup, FormPopupFooter } from "./FormPopup";
import { UnsavedChangesDialog } from "./UnsavedChangesDialog";

interface Props<Values> extends Omit<ComponentProps<typeof FormPopup>, "footer" | "busy" | "onSubmit" | "onClose"> {
  /** From `useForm`: what stands in the fields, and what is wrong with it. */
  form: Form<Values>;
  /** From `useAction`: the saving. */
  action: Action;
  /** What the main button does. */
  submitLabel: string;
  /** What the form does can't be taken back. */
  isDanger?: boolean;
  /** Something is missing that the form cannot be sent without. */
  isIncomplete?: boolean;
  /** Called once nothing is wrong; it runs the `action`. */
  onSave(): void;
  onClose(): void;
}

/**
 * A form over the page. Enter saves, F12 too; the cross and Escape ask first when something was typed. It is open while
 * it is rendered.
 */
export function FormDialog<Values>({
  form,
  action: { busy, error },
  submitLabel,
  isDanger,
  isIncomplete,
  onSave,
  onClose,
  children,
  ...popup
}: Props<Values>) {
  const id = useId();
  const element = useRef<HTMLFormElement>(null);
  const [isLeaving, setLeaving] = useState(false);
  const keepScansOut = useScansKeptOut();
  useDirtyGuard(form.isDirty);

  const saveAndLeave = () => {
    setLeaving(false);
    element.current?.requestSubmit();
  };
  return (
    <>
      <FormPopup
        {...popup}
        busy={busy}
        onClose={() => (form.isDirty ? setLeaving(true) : onClose())}
        footer={
          <>
            <ErrorLine className="mx-4 mb-3">{error}</ErrorLine>
            <FormPopupFooter
              label={busy ? "Saving…" : submitLabel}
              busy={busy}
              submitProps={{
                type: "submit",
                form: id,
                disabled: isIncomplete,
                "data-shortcut-action": "form.save",
                ...(isDanger && { variant: "danger" }),
              }}
              onCancel={onClose}
            />
          </>
        }
      >
        <form
          ref={element}
          id={id}
          noValidate
          onSubmit={form.submit(onSave)}
          onKeyDownCapture={keepScansOut}
          className="contents"
        >
          {children}
        </form>
      </FormPopup>
      <UnsavedChangesDialog
        open={isLeaving}
        onSave={isIncomplete ? undefined : saveAndLeave}
        onDiscard={onClose}
        onCancel={() => setLeaving(false)}
      />
    </>
  );
}
