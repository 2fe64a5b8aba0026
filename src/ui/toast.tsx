import { Toaster } from 'sonner';

export { toast } from 'sonner';

/** Where toasts appear. Mounted once, beside the application. */
export function ToastHost() {
  return (
    <Toaster
      position="top-center"
      containerAriaLabel="Avvisi"
      toastOptions={{
        unstyled: true,
        className: 'ql-toast',
        closeButtonAriaLabel: 'Chiudi avviso',
      }}
    />
  );
}
