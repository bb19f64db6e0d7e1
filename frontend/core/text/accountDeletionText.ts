import { openBalance } from "../../../shared/events/openAccount";

/** The question before a customer or supplier with an open account is deleted; nothing for one with a settled account. */
export function accountDeletionText(name: string, amounts: Parameters<typeof openBalance>[1]): string | undefined {
  const open = openBalance(name, amounts);
  return (
    open && `${open} Deleting takes the account out of all lists and totals, and nobody is reminded of it any more.`
  );
}
