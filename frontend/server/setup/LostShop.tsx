/*
 * Explains how to bring a lost or damaged shop back and leads to the two ways of doing so, without
 * changing any data itself. A database copy is restored on the backup tab of the settings, reached
 * by a route. An older kind of backup is brought in by another section, to which `leadToSection`
 * takes the person.
 */
import { Link } from "react-router";
import { Button } from "../../kit";
import { SECTIONS } from "../guide/guideSteps";
import { leadToSection } from "../panel/useLead";

/** How a shop comes back whose server PC is gone, or whose database is damaged. */
export function LostShop() {
  // The second button relies on `SECTIONS.oldShop`, the id that `LegacyPosImport` gives its
  // section, so that section has to be on the same page. The first needs only the settings route.
  return (
    <section id={SECTIONS.lostShop} aria-labelledby="lost-shop-title" className="grid gap-2 border-t border-line pt-3">
      <h3 id="lost-shop-title" className="font-semibold">
        Bring a lost shop back
      </h3>
      <p className="text-muted">
        For a new server PC in the place of a lost one, and for a damaged shop database. Stop the server first, then
        take the newest of these:
      </p>
      <ul className="grid gap-2">
        <li className="flex flex-wrap items-center gap-3 rounded-lg bg-soft px-3 py-2">
          <p className="min-w-0 flex-1">
            <b>A .kvrodb copy</b> of the shared shop database: it has the cashiers and the counters too.
          </p>
          <Link to="/settings?tab=backup" className="btn">
            Restore a .kvrodb copy
          </Link>
        </li>
        <li className="flex flex-wrap items-center gap-3 rounded-lg bg-soft px-3 py-2">
          <p className="min-w-0 flex-1">
            <b>A backup</b> (.json or .mrvb) of this PC or of any counter: each of them has the whole shop. Make one now
            where a PC still works.
          </p>
          <Button onClick={() => leadToSection(SECTIONS.oldShop)}>Bring a backup in</Button>
        </li>
      </ul>
      <p className="text-sm text-muted">
        Is the lost server PC repaired one day? Sign in there as the administrator: it asks where the shop is, and can
        join it as a counter.
      </p>
    </section>
  );
}
