import { closeSync, openSync, readSync, writeSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "../../../../shared/refusal";
import { makeScratchFolder, removeScratchFolder } from "../scratchFolder";
import { DATA_PAGE, PAGE_SIZE, type PageHeader, type PageReference, pageHeader, USE_PAGE } from "./page";

/** Each page of use tells of this many pages, itself the first. Only the very first of them lies one page later. */
const PAGES_PER_USE_PAGE = 8_088;
const FIRST_USE = 100;
const IN_USE = 0x40;
const NO_OWNER = 0;

interface ScratchFile {
  handle: number;
  /** For each page number the place of its owner in the list of owners, or that it holds no rows. */
  owners: number[];
}

/** Names the pages of one owner, by their header. */
export const allocationKey = (objId: number, indexId: number) => `${objId}:${indexId}`;

/** The pages of a backup or a data file, copied so that each is found by its number. */
export class PageStore {
  readonly #files = new Map<number, ScratchFile>();
  readonly #owners = new Map<string, number>();
  #isClosed = false;
  recoveredPages = 0;

  private constructor(readonly directory: string) {}

  static async create(): Promise<PageStore> {
    return new PageStore(await makeScratchFolder("pos-mssql-"));
  }

  /** A page that comes again replaces the earlier one. */
  write(page: Buffer, { fileId, pageId, type, objId, indexId }: PageHeader): void {
    const file = this.#files.get(fileId) ?? this.#addFile(fileId);
    writeSync(file.handle, page, 0, PAGE_SIZE, pageId * PAGE_SIZE);
    if (file.owners[pageId] === undefined) this.recoveredPages++;
    file.owners[pageId] = type === DATA_PAGE ? this.#ownerNumber(allocationKey(objId, indexId)) : NO_OWNER;
  }

  read({ fileId, pageId }: PageReference): Buffer {
    this.assertOpen();
    const file = this.#files.get(fileId);
    const page = Buffer.allocUnsafe(PAGE_SIZE);
    if (!file || readSync(file.handle, page, 0, PAGE_SIZE, pageId * PAGE_SIZE) < PAGE_SIZE) {
      throw new Refusal("Missing recovered page");
    }
    return page;
  }

  /** The data pages in use by their owner. Pages that were given up keep their old rows and owner. */
  groupPages(): Map<string, PageReference[]> {
    const names = [...this.#owners.keys()];
    const groups = new Map<string, PageReference[]>(names.map((name) => [name, []]));
    for (const [fileId, { owners }] of this.#files) {
      const isInUse = this.#pagesInUse(fileId);
      owners.forEach((owner, pageId) => {
        if (owner !== NO_OWNER && isInUse(pageId)) groups.get(names[owner - 1] as string)?.push({ fileId, pageId });
      });
    }
    return groups;
  }

  assertOpen(): void {
    if (this.#isClosed) throw new Refusal("SQL Server source is closed");
  }

  async close(): Promise<void> {
    if (this.#isClosed) return;
    this.#isClosed = true;
    for (const { handle } of this.#files.values()) closeSync(handle);
    await removeScratchFolder(this.directory);
  }

  #addFile(fileId: number): ScratchFile {
    const file = { handle: openSync(join(this.directory, `file-${fileId}.mdf`), "wx+"), owners: [] };
    this.#files.set(fileId, file);
    return file;
  }

  #ownerNumber(key: string): number {
    const number = this.#owners.get(key) ?? this.#owners.size + 1;
    this.#owners.set(key, number);
    return number;
  }

  #pagesInUse(fileId: number): (pageId: number) => boolean {
    const owners = this.#files.get(fileId)?.owners ?? [];
    let current: { pageId: number; page: Buffer | undefined } | undefined;
    return (pageId) => {
      const place = pageId % PAGES_PER_USE_PAGE;
      const usePageId = Math.max(1, pageId - place);
      if (current?.pageId !== usePageId) {
        const page = owners[usePageId] === NO_OWNER ? this.read({ fileId, pageId: usePageId }) : undefined;
        current = { pageId: usePageId, page: page && pageHeader(page)?.type === USE_PAGE ? page : undefined };
      }
      // Without the page of use nothing tells against the page.
      return !current.page || ((current.page[FIRST_USE + place] as number) & IN_USE) !== 0;
    };
  }
}
