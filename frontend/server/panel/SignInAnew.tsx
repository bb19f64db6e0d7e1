import type { ReactNode } from "react";
import { SIGNED_OUT_EVENT, useAuth } from "../../core/auth";
import { Button } from "../../kit";

/** Whoever has just connected this PC is still signed in with the account that it had before. */
export function SignInAnew({ children }: { children: ReactNode }) {
  const { user, isShared, logout } = useAuth();
  if (isShared) return null;
  const leave = () => {
    // An open sale goes on hold: whoever signs in next is somebody else.
    window.dispatchEvent(new CustomEvent(SIGNED_OUT_EVENT, { detail: user }));
    logout();
  };
  return (
    <div className="flex flex-wrap items-center gap-3 px-3">
      <p className="min-w-0 flex-1">{children}</p>
      <Button variant="main" onClick={leave}>
        Log out
      </Button>
    </div>
  );
}
