import { Empty } from './Empty.tsx';
import { InfoIcon } from '#ui/icons.ts';

/** Stands where a page would be that this person, context or version of the application lacks. */
export function UnavailableSection() {
  return (
    <section data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={InfoIcon}
        title="Sezione non disponibile"
        text="Questa sezione non è ancora disponibile. Puoi continuare dalle altre sezioni dell’app."
      />
    </section>
  );
}
