/*
 * Passes on sonner's `toast` and sets up the host that draws what it is given, placed below the
 * safe area and styled by the `ql-toast` class.
 */
import { Toaster } from 'sonner';

export { toast } from 'sonner';

/** Where toasts appear. Mounted once, beside the application. */
export function ToastHost() {
  return (
    <Toaster
      position="top-center"
      offset={{ top: 'calc(var(--quillorant-safe-top) + 16px)' }}
      mobileOffset={{ top: 'calc(var(--quillorant-safe-top) + 8px)', left: 12, right: 12 }}
      style={{ zIndex: 300 }}
      containerAriaLabel="Avvisi"
      toastOptions={{
        unstyled: true,
        className: 'ql-toast',
        closeButtonAriaLabel: 'Chiudi avviso',
      }}
    />
  );
}
