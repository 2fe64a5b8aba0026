import { Toaster as Behaviour } from 'sonner';

export { toast } from 'sonner';

export function Toaster() {
  return (
    <Behaviour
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
