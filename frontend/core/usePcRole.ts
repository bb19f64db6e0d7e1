import { useEffect, useState } from "react";
import type { PcRole } from "../../shared/bridge/shopPcMethods";

/** What this PC is in its shop, once the host has told. */
export function usePcRole(): PcRole | undefined {
  const [role, setRole] = useState<PcRole>();
  useEffect(() => {
    window.posDesktop?.setupRole?.({ op: "get" }).then(
      (answer) => setRole(answer.role),
      (failure) => console.error("This PC's role could not be read.", failure),
    );
  }, []);
  return role;
}
