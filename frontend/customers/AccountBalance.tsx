import { rupees } from "../core/text/rupees";

/** Where a customer's account stands: in red what is owed, in green an advance that the shop holds. */
export function AccountBalance({ balance }: { balance: number }) {
  if (balance > 0) return <span className="font-semibold text-bad">{rupees(balance)}</span>;
  return (
    <span className="whitespace-normal text-good">
      {balance < 0 && "Advance "}
      <span className="whitespace-nowrap">{rupees(Math.abs(balance))}</span>
    </span>
  );
}
