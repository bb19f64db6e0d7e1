/*
 * Walks through the data of an employee in three steps that share one form state and one form
 * element. The steps stay mounted and are only hidden, so a search of the form finds a wrong field
 * on whichever step it stands. Next, Add and the Enter key all end in submit, which moves on one
 * step or, on the last, saves. Saving first looks for a field marked invalid and goes there
 * instead of storing. Closing the popup with changes asks first, and that question can lead into
 * the same save.
 */
import { BriefcaseBusiness, Contact, type LucideIcon, Save, UserPen, UserPlus, Wallet } from "lucide-react";
import { type FormEvent, type KeyboardEvent, type MouseEvent, type ReactNode, useId, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { localDay } from "../../../shared/day/businessDay";
import type { Employee } from "../../../shared/records/staff";
import { showToast } from "../../core/showToast";
import {
  Button,
  FormPopup,
  FormSection,
  PopupButtons,
  Segments,
  UnsavedChangesDialog,
  useAction,
  useDirtyGuard,
  useForm,
} from "../../kit";
import { type EmployeeFields, newEmployee, whatIsMissing } from "./employeeFields";
import { JobFields, PersonalFields, SalaryTerms, type StepProps } from "./employeeSteps";
import { storedFields } from "./storedFields";

/**
 * The place in this list is the step number everywhere: in the state, in the choices of the
 * segments and in data-step, which save reads back. Reordering the entries needs no other change.
 */
const STEPS: readonly { title: string; icon: LucideIcon; Fields(props: StepProps): ReactNode }[] = [
  { title: "Personal Info", icon: Contact, Fields: PersonalFields },
  { title: "Job Info", icon: BriefcaseBusiness, Fields: JobFields },
  { title: "Salary Info", icon: Wallet, Fields: SalaryTerms },
];
const LAST = STEPS.length - 1;

interface Props {
  /** Who is changed; somebody new without it. */
  employee?: Employee;
  /** Closes the dialog once the employee is stored. */
  onSave(fields: EmployeeFields): Promise<void>;
  onClose(): void;
}

/** Adds or changes an employee in three steps, which can be taken in any order. */
export function EmployeeModal({ employee, onSave, onClose }: Props) {
  // Ties the buttons in the footer to the form, as they stand outside its element and could not
  // submit it otherwise.
  const id = useId();
  const form = useForm(storedFields(newEmployee(localDay(new Date())), employee));
  const action = useAction("The employee could not be saved.", showToast.error);
  // Counts from 0, while the footer shows one more: 2 reads as "Step 3 of 3".
  const [step, setStep] = useState(0);
  const [isLeaving, setLeaving] = useState(false);
  const element = useRef<HTMLFormElement>(null);
  useDirtyGuard(form.isDirty);
  // Worked out anew on each render. While it holds a text, the last step shows it and disables its
  // button, and the question about unsaved changes offers no saving.
  const missing = whatIsMissing(form.values);

  /** The keyboard goes on in the step's first field, or in the one that is wrong. */
  const goTo = (next: number, wrong?: HTMLElement) => {
    // The step must be on the page before the focus moves, since a hidden field can't take it. A
    // plain setStep would render only after the focus call.
    flushSync(() => setStep(next));
    const first = "section:not([hidden]) :is(input, select, textarea)";
    (wrong ?? element.current?.querySelector<HTMLElement>(first))?.focus();
  };
  const save = () => {
    // What is marked invalid on the page may not show in form.values, so whatIsMissing alone is
    // not enough here.
    const wrong = element.current?.querySelector<HTMLElement>('[aria-invalid="true"]');
    // With a wrong field on the first step while the last is shown, data-step gives "0", so the
    // first step opens with the focus in that field and nothing is stored.
    if (wrong) return goTo(Number(wrong.closest<HTMLElement>("[data-step]")?.dataset.step), wrong);
    void action.run(() => onSave(form.values));
  };
  // Without preventDefault the browser would send the form itself and load the page anew.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (step < LAST) goTo(step + 1);
    else save();
  };
  // The question closes first, so that it is gone when save moves the focus to a wrong field.
  const saveAndLeave = () => {
    setLeaving(false);
    save();
  };

  return (
    <>
      <FormPopup
        title={employee ? "Edit Employee" : "Add Employee"}
        icon={employee ? UserPen : UserPlus}
        busy={action.busy}
        onClose={() => (form.isDirty ? setLeaving(true) : onClose())}
        footer={
          <PopupButtons>
            <span className="mr-auto self-center text-muted">
              {`Step ${step + 1} of ${STEPS.length}`}
              {step === LAST && missing && ` · ${missing}`}
            </span>
            <Button disabled={action.busy} onClick={onClose}>
              Cancel
            </Button>
            {step < LAST ? (
              <Button variant="main" type="submit" form={id} onClick={onceAPress}>
                Next
              </Button>
            ) : (
              <Button
                variant="main"
                type="submit"
                form={id}
                icon={employee ? Save : UserPlus}
                busy={action.busy}
                disabled={missing !== undefined}
                data-shortcut-action="form.save"
                onClick={onceAPress}
              >
                {employee ? "Save Changes" : "Add Employee"}
              </Button>
            )}
          </PopupButtons>
        }
      >
        <div>
          <Segments
            label="Employee form steps"
            choices={STEPS.map(({ title }, place) => ({ value: String(place), text: title }))}
            value={String(step)}
            onChange={(place) => setStep(Number(place))}
          />
        </div>
        <form ref={element} id={id} noValidate onSubmit={submit} onKeyDown={ignoreHeldEnter} className="contents">
          {STEPS.map(({ title, icon, Fields }, place) => (
            // Every step stays: what stands half typed in one is still wrong when another is shown.
            <FormSection key={title} icon={icon} title={title} hidden={place !== step} data-step={place}>
              <Fields form={form} />
            </FormSection>
          ))}
        </form>
      </FormPopup>
      <UnsavedChangesDialog
        open={isLeaving}
        onSave={missing ? undefined : saveAndLeave}
        onDiscard={onClose}
        onCancel={() => setLeaving(false)}
      />
    </>
  );
}

/** The second half of a double click must not go on to the next step, or save there. */
const onceAPress = (event: MouseEvent) => event.detail > 1 && event.preventDefault();

/**
 * A held Enter key fires again and again; without this it would run through the steps and on into
 * saving. The first press still counts.
 */
const ignoreHeldEnter = (event: KeyboardEvent) => event.repeat && event.key === "Enter" && event.preventDefault();
