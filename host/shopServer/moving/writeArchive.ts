import { writeFileSync } from "node:fs";
import type { ListKey } from "../../../shared/records/stored";
import { writeDurably } from "../../database/media/durableFile";
import type { ShopFile } from "./shopFile";

/** Keeps lists that the shared shop has no place for, as one JSON document of any length. */
export function writeArchive(source: ShopFile, lists: readonly ListKey[], file: string): void {
  writeDurably(file, (handle) => {
    const write = (text: string) => writeFileSync(handle, text);
    let start = '{"version":1,"data":{';
    for (const list of lists) {
      write(`${start}"${list}":[`);
      let comma = "";
      for (const records of source.records(list)) {
        if (records.length === 0) continue;
        write(comma + JSON.stringify(records).slice(1, -1));
        comma = ",\n";
      }
      start = "],\n";
    }
    write("]}}\n");
  });
}
