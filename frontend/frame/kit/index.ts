/** The screen pieces: every screen is made of these, so that all of them look and behave alike. */

export { AppBrand, BrandLogo } from "./AppBrand";
export { Badge } from "./Badge";
export { Button } from "./Button";
export { Card } from "./Card";
export { Checkbox } from "./Checkbox";
export { ClearFilterButton } from "./ClearFilterButton";
export { ConfirmationCard } from "./ConfirmationCard";
export { ConfirmDeleteDialog } from "./ConfirmDeleteDialog";
export { classes } from "./classes";
export { DangerQuestion } from "./DangerQuestion";
export { type Column, DataTable } from "./DataTable";
export { DateRangeFilter } from "./DateRangeFilter";
export { Dialog, DialogContent, DialogFooter, DialogHeading } from "./Dialog";
export { type DatePreset, dateInRange, useDateRange } from "./dateRange";
export { ds } from "./ds";
export { EmptyState } from "./EmptyState";
export { Field, type FieldWiring } from "./Field";
export { FilterSummaryCard } from "./FilterSummaryCard";
export { FloatingPanel } from "./FloatingPanel";
export { FormPopup, FormPopupFooter, FormPopupHeader } from "./FormPopup";
export { FormCardTitle, FormSection } from "./FormSection";
export {
  formCancelBtnCls,
  formDangerBtnCls,
  formFieldCls,
  formFieldIconCls,
  formLabelCls,
  formPrimaryBtnCls,
} from "./formLooks";
export { IconButton } from "./IconButton";
export { IconField, IconInput, IconSelect } from "./iconFields";
export { Kbd } from "./Kbd";
export { Menu, type MenuEntry } from "./Menu";
export { OpenWorkProvider, useHasOpenWork, useOpenWork } from "./openWork";
export { Page } from "./Page";
export { PageHeader } from "./PageHeader";
export { PaginationBar } from "./PaginationBar";
export { CATALOGUE_PAGE_SIZE, usePagination } from "./pagination";
export { POPUP_DANGER, POPUP_OVERLAY, POPUP_PRIMARY, POPUP_SECONDARY, POPUP_SURFACE } from "./popupLooks";
export { SearchField } from "./SearchField";
export { SelectField } from "./SelectField";
export { Spinner } from "./Spinner";
export { IconTile, StatCard, StatCardContent } from "./StatCard";
export { StatusSwitch } from "./StatusSwitch";
export { Switch } from "./Switch";
export { type RowOrder, useSortedRows } from "./sortedRows";
export { statCardCls, statTone, type Tone } from "./statTone";
export { type TabEntry, Tabs } from "./Tabs";
export { TextField } from "./TextField";
export { Toaster } from "./Toaster";
export { TwoLines } from "./TwoLines";
export { UnsavedChangesDialog } from "./UnsavedChangesDialog";
export { GlobalDirtyProvider, useDirtyGuard, useGlobalDirty } from "./unsavedChanges";
export { useFeatureGuard } from "./useFeatureGuard";
export { useFocusReturn } from "./useFocusReturn";
export { POPUP_SURFACES, usePopupEscape } from "./usePopupEscape";
export { useWorkTabActive, WorkTabActivity } from "./workTabActive";
