/** A key as it is written on the keyboard, beside the action that it starts. */
export function Kbd({ children }: { children: string }) {
  return <kbd className="kbd">{children}</kbd>;
}
