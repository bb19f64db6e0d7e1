import { toast } from "sonner";

/** Short notices at the top right; the worse the news, the longer they stay. */
export const showToast = {
  success: (message: string) => void toast.success(message, { duration: 2_500 }),
  /** One with an id takes the place of the one before, however often it is asked for. */
  info: (message: string, id?: string) => void toast.info(message, { duration: 3_000, id }),
  warning: (message: string) => void toast.warning(message, { duration: 5_000 }),
  error: (message: string) => void toast.error(message, { duration: 8_000 }),
};
