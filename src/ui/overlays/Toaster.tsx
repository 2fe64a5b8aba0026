import { Toaster as Behaviour } from 'sonner';

export { toast } from 'sonner';

export function Toaster() {
  return (
    <Behaviour
      position="top-center"
      offset={{
        top: 'calc(var(--quillorant-safe-top) + var(--ql-toast-gap, 16px))',
        bottom: 'var(--ql-toast-foot, var(--ql-page-foot))',
      }}
      mobileOffset={{
        top: 'calc(var(--quillorant-safe-top) + var(--ql-toast-gap, 8px))',
        bottom: 'var(--ql-toast-foot, var(--ql-page-foot))',
        left: 12,
        right: 12,
      }}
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
