import { toast } from "sonner";

/** Short notices at the top right; the worse the news, the longer they stay. */
export const showToast = {
  success: (message: string) => void toast.success(message, { duration: 2_500 }),
  info: (message: string) => void toast.info(message, { duration: 3_000 }),
  warning: (message: string) => void toast.warning(message, { duration: 5_000 }),
  error: (message: string) => void toast.error(message, { duration: 8_000 }),
};
