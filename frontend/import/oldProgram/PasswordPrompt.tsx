/*
 * Keeps the typed password in local state until the form is submitted, then hands it to the job's
 * unlock; isWrong changes only the text above the field.
 */
import { useState } from "react";
import { Button, PasswordField } from "../../kit";
import type { ImportJob } from "./useImportJob";

/** Asks for the password of a database. */
export function PasswordPrompt({ isWrong, job }: { isWrong: boolean; job: ImportJob }) {
  const [password, setPassword] = useState("");
  return (
    <form
      className="grid w-full max-w-96 gap-2.5"
      onSubmit={(event) => {
        // The browser would otherwise submit the form itself and reload the page, losing the
        // import's state.
        event.preventDefault();
        // An empty password is not sent, in keeping with the disabled button.
        if (password) void job.unlock(password);
      }}
    >
      <p>
        {isWrong
          ? "That password was not correct. Try again."
          : "This Access database is password protected. Enter its password to read it."}
      </p>
      <PasswordField label="Database password" autoComplete="off" autoFocus value={password} onChange={setPassword} />
      <div className="flex gap-2">
        <Button type="submit" variant="main" disabled={!password}>
          Open
        </Button>
        <Button onClick={job.giveUpPassword}>Cancel</Button>
      </div>
    </form>
  );
}
