/*
 * Asks for a password, reads the file again with it through the desktop bridge and hands the text
 * to the caller. Failures are thrown as refusals inside run, which puts them on the error line and
 * leaves the form open for another try.
 */
import { useState } from "react";
import { parseShopBackup } from "../../../shared/backup/backupDocument";
import { INCOMPLETE_BACKUP } from "../../../shared/backup/incompleteBackup";
import { Refusal } from "../../../shared/refusal";
import { Button, ErrorLine, PasswordField, PausedFields, useAction } from "../../kit";

interface Props {
  path: string;
  onOpen(text: string): void;
}

/** Asks for the password of a protected file that could not be read without it. */
export function LockedBackup({ path, onOpen }: Props) {
  const [password, typePassword] = useState("");
  const { busy, error, run } = useAction("Could not open the backup.");
  const open = async () => {
    const answer = await window.posDesktop?.readBackup?.(path, password);
    // Must come before the general refusal, or a half-copied file would be blamed on the password.
    if (answer?.ok === false && answer.code === "incomplete") throw new Refusal(INCOMPLETE_BACKUP);
    if (!answer?.ok) throw new Refusal("The backup password is incorrect or the file cannot be read.");
    // The result is dropped; the call is there to throw on text that is no shop backup, so that
    // onOpen receives only text that parses.
    parseShopBackup(answer.content);
    onOpen(answer.content);
  };
  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        if (password) void run(open);
      }}
    >
      <PausedFields disabled={busy} className="min-w-0">
        <PasswordField
          label="Backup password"
          maxLength={200}
          autoComplete="off"
          autoFocus
          value={password}
          onChange={typePassword}
        />
      </PausedFields>
      <Button type="submit" busy={busy} disabled={!password} className="justify-self-start">
        {busy ? "Opening…" : "Open encrypted backup"}
      </Button>
      <ErrorLine>{error}</ErrorLine>
    </form>
  );
}
