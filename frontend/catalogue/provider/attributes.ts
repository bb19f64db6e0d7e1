import { createContext } from "react";
import type { ColorOption } from "../../../shared/catalogue/businessTypes";
import type { OptionLists } from "../../../shared/events/optionLists";
import { useProvided } from "../../core/providers/provider";
import type { NextValue } from "../../core/store/nextValue";

type Names = readonly string[];

/** Each change builds on what is stored when its turn comes; a failed one has changed nothing. */
export interface OptionOperations {
  replaceDepartments(next: NextValue<Names>): Promise<void>;
  replaceUnits(next: NextValue<Names>): Promise<void>;
  replaceCategories(next: NextValue<Names>): Promise<void>;
  replaceBrands(next: NextValue<Names>): Promise<void>;
  replaceSizes(next: NextValue<Names>): Promise<void>;
  replaceColors(next: NextValue<readonly ColorOption[]>): Promise<void>;
  /** Several lists, all or none. */
  replaceLists(next: Partial<OptionLists> | ((current: OptionLists) => Partial<OptionLists>)): Promise<void>;
  /** A name that is there already, in any letter case, is not added again. */
  addDepartment(name: string): Promise<void>;
  addUnit(name: string): Promise<void>;
  addCategory(name: string): Promise<void>;
  addBrand(name: string): Promise<void>;
  addSize(name: string): Promise<void>;
  addColor(color: ColorOption): Promise<void>;
  removeDepartment(name: string): Promise<void>;
}

export interface Attributes extends OptionLists, OptionOperations {
  /** Until the first load has ended, well or badly. */
  loading: boolean;
  /** Why the last load failed, or the empty text. */
  error: string;
  reload(): void;
}

export const AttributesContext = createContext<Attributes | null>(null);

export const useAttributes = (): Attributes =>
  useProvided(AttributesContext, "useAttributes must be used within AttributesProvider");
