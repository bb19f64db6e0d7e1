import { useEffect, useState } from "react";
import { useSearchParams } from "react-router";

const ASKED = "kissan";

/** Whether the Kissan Card panel is open, as by an address that asks for it. */
export function useKissanPanel(): [isOpen: boolean, setOpen: (isOpen: boolean) => void] {
  const [address, setAddress] = useSearchParams();
  const isAsked = address.get(ASKED) === "1";
  const [isOpen, setOpen] = useState(isAsked);
  useEffect(() => {
    if (isAsked) setOpen(true);
  }, [isAsked]);

  const show = (isShown: boolean) => {
    setOpen(isShown);
    if (isShown || !isAsked) return;
    // Otherwise the same address could not open it again.
    const others = new URLSearchParams(address);
    others.delete(ASKED);
    setAddress(others, { replace: true });
  };
  return [isOpen, show];
}
