/*
 * Binds `SavedOptions` to four of the shop's lists, each with its stored entries, its writer and
 * its wording. The components keep no state of their own: `useAttributes` supplies the data, and
 * `onDirtyChange` is passed on from the caller.
 */
import { useAttributes } from "../../catalogue";
import { type EditorProps, SavedOptions } from "./SavedOptions";

/**
 * `SavedOptions` passes a shade as well, which is dropped here since these entries are plain
 * strings.
 */
const nameAlone = (name: string) => name;

export function CategoriesSettings(editor: EditorProps) {
  const { categories, replaceCategories } = useAttributes();
  return (
    <SavedOptions
      {...editor}
      list="categories"
      itemType="Category"
      title="Categories"
      placeholder="New category name..."
      stored={categories}
      replace={replaceCategories}
      entryOf={nameAlone}
    />
  );
}

export function BrandsSettings(editor: EditorProps) {
  const { brands, replaceBrands } = useAttributes();
  return (
    <SavedOptions
      {...editor}
      list="brands"
      itemType="Brand"
      title="Brands"
      placeholder="New brand name..."
      stored={brands}
      replace={replaceBrands}
      entryOf={nameAlone}
    />
  );
}

/**
 * With `isFixed` no rename is offered: a size can be added or deleted, but not changed.
 */
export function SizesSettings(editor: EditorProps) {
  const { sizes, replaceSizes } = useAttributes();
  return (
    <SavedOptions
      {...editor}
      list="sizes"
      itemType="Size"
      title="Sizes"
      placeholder="New size (e.g. XS, 46)..."
      isFixed
      stored={sizes}
      replace={replaceSizes}
      entryOf={nameAlone}
    />
  );
}

/**
 * Entries are objects here, and `hasHex` makes a new shade under the same name count as an edit.
 */
export function ColorsSettings(editor: EditorProps) {
  const { colors, replaceColors } = useAttributes();
  return (
    <SavedOptions
      {...editor}
      list="colors"
      itemType="Color"
      title="Colors"
      placeholder="Color name..."
      hasHex
      stored={colors}
      replace={replaceColors}
      entryOf={(name, hex) => ({ name, hex })}
    />
  );
}
