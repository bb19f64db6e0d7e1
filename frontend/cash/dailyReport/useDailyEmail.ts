/*
 * Loads the e-mail settings from the desktop host once, keeps an editable form beside the status
 * they came from, and writes the form back on request. Both live in one state value, so a form is
 * never held without the status it is compared with. Edits go through change(), save() replaces
 * the pair with the host's answer, and test() saves before it asks for a test message. Until the
 * status has arrived the hook gives null, so callers must handle that case.
 */
import { useEffect, useState } from "react";
import type { DailyEmailStatus, EmailRecipient } from "../../../shared/bridge/reportMethods";
import { showToast } from "../../core/showToast";
import { useAction, useDirtyGuard } from "../../kit";
import {
  type EmailForm,
  editRecipient,
  isEdited,
  isFull,
  isUnsaved,
  senderOf,
  settingsOf,
  storedForm,
} from "./emailForm";

/**
 * Pairs a status with a fresh form built from it. Used after loading and after saving, so a new
 * status also drops the old form.
 */
const panelOf = (status: DailyEmailStatus) => ({ status, form: storedForm(status) });

/** The settings of the daily e-mail report, which the host keeps. */
export function useDailyEmail() {
  const [panel, setPanel] = useState<ReturnType<typeof panelOf>>();
  const [asksToLeave, setAsksToLeave] = useState(false);
  const saving = useAction("Settings could not be saved.", showToast.error);
  const testing = useAction("The test email could not be sent.", showToast.error);

  useEffect(() => {
    // An answer that comes after the component is gone must neither set state nor raise a toast.
    let isOpen = true;
    window.posDesktop?.dailyEmailStatus?.().then(
      (status) => isOpen && setPanel(panelOf(status)),
      () => isOpen && showToast.error("Email settings could not be loaded."),
    );
    return () => {
      isOpen = false;
    };
  }, []);

  const save = () =>
    saving.run(async () => {
      // Outside the desktop program there is no bridge, and an older bridge may lack the call;
      // then nothing is written and no success is announced.
      const { saveDailyEmail } = window.posDesktop ?? {};
      if (!panel || !saveDailyEmail) return;
      setPanel(panelOf(await saveDailyEmail(settingsOf(panel.status, panel.form))));
      showToast.success("Email report settings saved.");
    });
  const unsaved = panel !== undefined && isUnsaved(panel.status, panel.form);
  // Stands before the early return below, because React needs the same hooks in the same order on
  // every render.
  useDirtyGuard(unsaved, save);

  if (!panel) return null;
  const { status, form } = panel;
  // Merges into the latest panel rather than the rendered one, so two changes in a row add up
  // instead of the second undoing the first.
  const change = (changes: Partial<EmailForm>) =>
    setPanel((known) => known && { ...known, form: { ...known.form, ...changes } });
  const busy = saving.busy || testing.busy;
  return {
    status,
    form,
    change,
    sender: senderOf(status, form),
    isUnsaved: unsaved,
    busy,
    isSaving: saving.busy,
    isTesting: testing.busy,
    save,

    async test() {
      const { testDailyEmail } = window.posDesktop ?? {};
      // Saves first, so that the host tests what is on the screen. When the save gives back
      // nothing truthy, no test is sent.
      if (!testDailyEmail || !(await save())) return;
      await testing.run(async () => {
        const { ok, to, reason } = await testDailyEmail();
        if (ok) showToast.success(`Test email sent to ${to.join(", ")}. Check the inbox (and Spam).`);
        else showToast.error(reason || "The test email could not be sent.");
      });
    },

    /** Opens somebody's reports; those of a new person when none is given. */
    edit(person?: EmailRecipient) {
      if (!person && isFull(form)) return showToast.error("Up to 5 people can receive reports.");
      // The owner is recognised by identity, so the person passed in has to be the very object
      // from the current form.
      change({ edited: editRecipient(person, person === form.owner) });
    },
    /** Back to the list of people, once it is clear what becomes of the changes. */
    leave: () => (isEdited(form.edited) ? setAsksToLeave(true) : change({ edited: null })),
    asksToLeave,
    stay: () => setAsksToLeave(false),
    discard() {
      setAsksToLeave(false);
      change({ edited: null });
    },

    switchPerson(person: EmailRecipient) {
      // A person without the flag counts as on: undefined becomes false, false becomes true.
      const switched = { ...person, enabled: person.enabled === false };
      if (person === form.owner) return change({ owner: switched });
      // Matches by identity too; a copy of a person, or one from an earlier form, changes nobody.
      change({ recipientAccess: form.recipientAccess.map((known) => (known === person ? switched : known)) });
    },
    // Goes by address instead of identity, so entries sharing one address leave together. The
    // owner is kept apart from this list and is not touched.
    remove: ({ email }: EmailRecipient) =>
      change({ recipientAccess: form.recipientAccess.filter((known) => known.email !== email) }),
  };
}

export type DailyEmail = NonNullable<ReturnType<typeof useDailyEmail>>;
