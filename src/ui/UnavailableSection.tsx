import { InfoIcon } from './icons.ts';

/** Stands where a page would be that this person, context or version of the application lacks. */
export function UnavailableSection() {
  return (
    <section
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="flex flex-col items-center gap-1 px-6 py-16 text-center"
    >
      <span className="mb-3 flex size-14 items-center justify-center rounded-full bg-sunken text-muted">
        <InfoIcon aria-hidden className="size-6" />
      </span>
      <h1 className="text-base font-semibold text-balance">Sezione non disponibile</h1>
      <p className="max-w-80 text-pretty text-muted">
        Questa sezione non è ancora disponibile. Puoi continuare dalle altre sezioni dell’app.
      </p>
    </section>
  );
}
