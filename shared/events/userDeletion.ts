import { plainAddress } from "../reports/emailRecipients";
import { shopEvent } from "./event";
import { wholeValue } from "./writes";

/** Takes away somebody's account, and the day's report by e-mail with it. The owner's own line stays, whatever its address. */
export const deleteUserAccount = shopEvent({
  asks: () => ({ users: "users_list", mails: "pos_daily_email" }),
  plan(id: string, { users = [], mails }) {
    const left = users.filter((user) => user.id !== id);
    const addressOf = ({ email }: { email?: string }) => plainAddress(email);
    const isGone = (address: string) =>
      users.some((user) => addressOf(user) === address) && !left.some((user) => addressOf(user) === address);
    const receivers = mails?.recipientAccess?.filter((person) => !isGone(addressOf(person)));
    return {
      ...(left.length < users.length && {
        sets: {
          ...wholeValue("users_list", left),
          ...(mails && receivers && wholeValue("pos_daily_email", { ...mails, recipientAccess: receivers })),
        },
      }),
      answer: undefined,
    };
  },
});
