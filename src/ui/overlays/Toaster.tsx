import { Toaster as Behaviour } from 'sonner';
import { OfferHost } from './OfferHost.tsx';

export { toast } from 'sonner';

export function Toaster() {
  return (
    <>
      <OfferHost />
      <Behaviour
        position="top-center"
        offset={{ top: 'calc(var(--quillorant-safe-top) + var(--ql-toast-gap, 16px))' }}
        mobileOffset={{
          top: 'calc(var(--quillorant-safe-top) + var(--ql-toast-gap, 8px))',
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
    </>
  );
}
