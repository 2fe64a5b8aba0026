import { toast } from './toast.tsx';

/** For words that have nowhere to go any more: whoever wrote them can take them along. */
export function offerCopy(reason: string, text: string): void {
  // Several things may tell that they are lost.
  const id = `copy ${text}`;
  async function copy(): Promise<void> {
    try {
      await navigator.clipboard.writeText(text);
      toast.dismiss(id);
    } catch {
      toast.error('Impossibile copiare il testo. Riprova.');
    }
  }
  toast(reason, {
    id,
    action: {
      label: 'Copia',
      onClick(event) {
        // Closed by the press itself, it would take the words along where the browser refuses to copy them.
        event.preventDefault();
        void copy();
      },
    },
    duration: Number.POSITIVE_INFINITY,
    closeButton: true,
  });
}
