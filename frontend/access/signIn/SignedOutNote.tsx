import { useState } from "react";
import { windowSession } from "./windowSession";

/** Tells whoever was signed out in the middle of her work why that was, and what became of the sale on the screen. */
export function SignedOutNote() {
  const [reason] = useState(windowSession.signedOut);
  if (!reason) return null;
  return (
    <div role="alert" className="mb-4 grid gap-1 rounded-lg bg-warn-soft px-3.5 py-3 text-warn">
      <p className="font-strong">{reason}</p>
      <p>A sale that was open is kept: it is back when you sign in, and others find it under Held Orders.</p>
    </div>
  );
}
