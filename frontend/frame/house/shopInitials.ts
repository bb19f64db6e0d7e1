/** What stands for a shop without a logo: "green valley traders" is GV. */
export function shopInitials(name: string): string {
  const words = name.split(" ").filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0]?.toUpperCase()).join("");
}
