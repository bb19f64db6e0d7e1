/*
 * Asks an administrator whose status reports no recovery code to create one, then holds the new
 * code on screen until it is confirmed as written down. The outer component chooses between
 * nothing, the question and the code, from the status hook, the id that put the question off and
 * the code itself. A created code comes up through onCreated, and clearing it ends the flow. An
 * event on the window takes back an earlier "remind me" choice.
 */
import { ShieldCheck } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { useAuth } from "../../core/auth";
import { APP_NAME } from "../../core/look/appName";
import { Button, Checkbox, ErrorLine, FormPopup, PopupButtons, useAction } from "../../kit";
import { windowSession } from "../signIn/windowSession";
import { CodeShown } from "./CodeShown";
import { RECOVERY_FAILED } from "./recoveryChannel";
import { createRecoveryCode, OPEN_PROMPT_EVENT, useRecoveryCodeStatus } from "./recoveryCode";

/** Asks an administrator without a recovery code to create one, and shows it until it is written down. */
export function AdminRecoveryPrompt() {
  const { user } = useAuth();
  // Compared with false because a status that is not known yet is null, which gives undefined here
  // and must not open the prompt.
  const isMissing = useRecoveryCodeStatus()?.hasCode === false;
  // Holds a user id and not a flag, so one administrator's choice does not silence the prompt for
  // another.
  const [laterId, setLaterId] = useState(windowSession.recoveryLater);
  const [code, setCode] = useState("");

  const remindLater = useCallback((id: string | null) => {
    windowSession.setRecoveryLater(id);
    setLaterId(id);
  }, []);
  useEffect(() => {
    const open = () => remindLater(null);
    window.addEventListener(OPEN_PROMPT_EVENT, open);
    return () => window.removeEventListener(OPEN_PROMPT_EVENT, open);
  }, [remindLater]);

  // Must stay ahead of the next check. Creating a code makes the status hook ask again, and once
  // it reports a code, isMissing turns false and the unread code would disappear.
  if (code) return <SaveCode code={code} onDone={() => setCode("")} />;
  if (!user || !isMissing || laterId === user.id) return null;
  return <CreateCode onCreated={setCode} onLater={() => remindLater(user.id)} />;
}

function CreateCode({ onCreated, onLater }: { onCreated(code: string): void; onLater(): void }) {
  const { busy, error, run } = useAction(RECOVERY_FAILED);
  // If creating fails, onCreated is not reached, so the question stays open with the error.
  const create = () => run(async () => onCreated(await createRecoveryCode()));
  return (
    <FormPopup
      title="Create your recovery code"
      icon={ShieldCheck}
      size="sm"
      busy={busy}
      footer={
        <PopupButtons>
          {/* The question comes while somebody may scan already: the scanner's Enter must create nothing. */}
          <Button autoFocus disabled={busy} onClick={onLater}>
            Remind me at next sign-in
          </Button>
          <Button variant="main" busy={busy} onClick={create}>
            Create recovery code
          </Button>
        </PopupButtons>
      }
    >
      <p className="text-pretty">
        If you ever forget the administrator password, this code lets you set a new one on this computer, without
        internet. Create it now and keep it outside the computer, for example on paper.
      </p>
      <ErrorLine>{error}</ErrorLine>
    </FormPopup>
  );
}

function SaveCode({ code, onDone }: { code: string; onDone(): void }) {
  const [isWritten, setWritten] = useState(false);
  return (
    <FormPopup
      title="Save your recovery code"
      icon={ShieldCheck}
      size="sm"
      footer={
        <PopupButtons>
          <Button variant="main" disabled={!isWritten} onClick={onDone}>
            Done
          </Button>
        </PopupButtons>
      }
    >
      <p className="text-pretty">
        This code is shown only now. Write it down and keep it safe. It works once; afterwards {APP_NAME} gives you a
        new one.
      </p>
      <CodeShown code={code} />
      <Checkbox label="I have written this recovery code down." checked={isWritten} onChange={setWritten} />
    </FormPopup>
  );
}
