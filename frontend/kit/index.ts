/**
 * The screen pieces: every screen is made of these, so that all of them look and behave alike. There is one piece for
 * each thing. A form to copy is `access/account/ChangeUsernameDialog.tsx`, a list `access/activity/ActivityLog.tsx`.
 */

// Pages: the heading of a screen, its blocks and its tabs.

export { AppBrand, BrandLogo } from "./AppBrand";
export { Card, CardFooter } from "./Card";
export { Page } from "./Page";
export { type TabEntry, Tabs } from "./Tabs";

// Buttons, and the menu behind one.

export { Button } from "./Button";
export { IconButton } from "./IconButton";
export { Menu, type MenuEntry } from "./popups/Menu";

// Small marks: states, keys, and that something is under way.

export { Badge } from "./Badge";
export { DottedTexts } from "./DottedTexts";
export { Kbd } from "./Kbd";
export { IconTile } from "./lists/StatCard";
export { Spinner } from "./Spinner";

// Fields: each has its label, hint, error and star, and hands out its value.

export { Checkbox } from "./fields/Checkbox";
export { ChoiceField } from "./fields/ChoiceField";
export { DateField } from "./fields/DateField";
export { NumberField } from "./fields/NumberField";
export { PasswordField } from "./fields/PasswordField";
export { PausedFields } from "./fields/PausedFields";
export { PhoneField } from "./fields/PhoneField";
export { SearchField } from "./fields/SearchField";
export { Segments } from "./fields/Segments";
export { SelectField } from "./fields/SelectField";
export { StatusSwitch } from "./fields/StatusSwitch";
export { Switch } from "./fields/Switch";
export { TextAreaField } from "./fields/TextAreaField";
export { TextField } from "./fields/TextField";

// Fields of a screen's own: a `Field` around any control, and the bare controls.

export { BusinessPhoneInput } from "./fields/BusinessPhoneInput";
export { ChoicePanel } from "./fields/ChoicePanel";
export { type Choice, fittingChoices, nameOptions } from "./fields/choices";
export { Field, type FieldWiring } from "./fields/Field";
export { FileField } from "./fields/FileField";
export { IconInput, IconSelect } from "./fields/iconFields";
export { goToUnread, NumberBox, UnreadNote } from "./fields/NumberBox";
export { NumberInput } from "./fields/NumberInput";
export { PickerButton } from "./fields/PickerButton";
export { plainNumber } from "./fields/plainNumber";
export { SearchSelect } from "./fields/SearchSelect";
export { NUMBER_BOX, watchWholeFields } from "./fields/selectWhole";
export { isUnread, NO_FRACTION, whyUnread } from "./fields/useTypedNumber";

// Scanners: codes that are scanned while the cursor is elsewhere.

export {
  isBarcode,
  KeyBurst,
  SCANNER_GAP_MS,
  type Scan,
  SHORTEST_BARCODE,
  STALLED_GAP_MS,
} from "./scanner/keyBurst";
export { endsScan, isCharacter, isPassedOver } from "./scanner/typedKey";
export { typeInto } from "./scanner/typeInto";
export { NO_SCANS, OTHER_CODES, SCAN_FIELD, useScannedCodes } from "./scanner/useScannedCodes";
export { useScansKeptOut } from "./scanner/useScansKeptOut";

// Forms: what stands in one, saving it, and what holds its fields together.

export { ignoreSecondHalves } from "./behaviour/ignoreSecondHalves";
export { useAction } from "./behaviour/useAction";
export { type Form, goToWrongField, type Problems, useForm } from "./behaviour/useForm";
export { useSavedNote } from "./behaviour/useSavedNote";
export { ErrorLine } from "./fields/ErrorLine";
export { FormCardTitle, FormSection } from "./fields/FormSection";
export { PutBackNotice } from "./fields/PutBackNotice";
export { FormDialog } from "./popups/FormDialog";

// Questions: before something is deleted, can't be taken back, or would be lost.

export { ConfirmationCard } from "./popups/ConfirmationCard";
export { ConfirmDeleteDialog } from "./popups/ConfirmDeleteDialog";
export { DangerQuestion } from "./popups/DangerQuestion";
export { UnsavedChangesDialog } from "./popups/UnsavedChangesDialog";

// Other popups, for what is neither a form nor a question.

export { Dialog, DialogContent, DialogHeading, TellingDialogContent } from "./popups/Dialog";
export { FloatingPanel } from "./popups/FloatingPanel";
export { FormPopup, FormPopupFooter, FormPopupHeader } from "./popups/FormPopup";
export { PopupButtons } from "./popups/PopupButtons";
export { useFocusReturn } from "./popups/useFocusReturn";
export { usePressBeside } from "./popups/usePressBeside";

// Lists: summary figures, filters, the table and its pages.

export { ClearFilterButton } from "./lists/ClearFilterButton";
export type { Column } from "./lists/columns";
export { DataTable } from "./lists/DataTable";
export { DateRangeFilter } from "./lists/DateRangeFilter";
export { type DateRange, dateInRange, useDateRange } from "./lists/dateRange";
export { EmptyState } from "./lists/EmptyState";
export { FilterBar } from "./lists/FilterBar";
export { FilterSummaryCard } from "./lists/FilterSummaryCard";
export { LongText } from "./lists/LongText";
export { PaginationBar } from "./lists/PaginationBar";
export { CATALOGUE_PAGE_SIZE, type Pages, pagesOf, usePageNumber, usePagination } from "./lists/pagination";
export { RowButtons } from "./lists/RowButtons";
export { StatCard, StatCardContent } from "./lists/StatCard";
export { statCardCls, type Tone } from "./lists/statTone";
export { Table } from "./lists/Table";
export { TwoLines } from "./lists/TwoLines";
export { useVisibleRows } from "./lists/useVisibleRows";

// Designers: what the receipt designer and the label designer have in common.

export { BetweenRulers } from "./designer/BetweenRulers";
export { DesignerNumberInput } from "./designer/DesignerNumberInput";
export { DesignerPage } from "./designer/DesignerPage";
export { DesignerSection } from "./designer/DesignerSection";
export { MeasureRow } from "./designer/MeasureRow";
export { RULER_PX } from "./designer/Ruler";
export { SavedDesignActions } from "./designer/SavedDesignActions";
export { SavedDesignList } from "./designer/SavedDesignList";
export { SettingRow } from "./designer/SettingRow";
export { useDesignerDiscard } from "./designer/useDesignerDiscard";
export { useDesignQuestions } from "./designer/useDesignQuestions";
export { PHYSICAL_ZOOM, ZOOM_OPTIONS } from "./designer/zoomSteps";

// A screen's place in the shop: rights, unsaved work, and code that is loaded on first use.

export { fetchScreen, LazyScreen } from "./behaviour/LazyScreen";
export { OpenWorkProvider, useHasOpenWork, useOpenWork } from "./behaviour/openWork";
export { PageAccess, useCanOpen } from "./behaviour/pageAccess";
export { GlobalDirtyProvider, useDirtyGuard, useGlobalDirty } from "./behaviour/unsavedChanges";
export { useFeatureGuard } from "./behaviour/useFeatureGuard";
export { useOpened } from "./behaviour/useOpened";
export { useReadySearch } from "./behaviour/useReadySearch";
export { useWhileShown } from "./behaviour/useWhileShown";
export { useWorkTabActive, WorkTabActivity } from "./behaviour/workTabActive";

// For the frame alone, and for pieces that are made elsewhere.

export { classes } from "./classes";
export { Toaster } from "./popups/Toaster";
export { OWN_ESCAPE, POPUP_SURFACES, usePopupEscape } from "./popups/usePopupEscape";
