/**
 * Final screens of a start that went wrong. They are written without the display framework, since
 * that may be the very thing that did not arrive.
 */
function showAlert(place: Element, text: string, title?: string): void {
  const main = document.createElement('main');
  main.setAttribute('role', 'alert');
  main.className = 'ql-start-alert';
  if (title) {
    const heading = document.createElement('h1');
    const paragraph = document.createElement('p');
    heading.textContent = title;
    paragraph.textContent = text;
    main.append(heading, paragraph);
    main.dataset.applicationStartupTerminal = '';
  } else {
    main.textContent = text;
  }
  place.replaceChildren(main);
}

const returnFailures = {
  calendar: 'Ritorno Google Calendar non disponibile. Chiudi questa pagina e riapri l’app.',
  music: 'Ritorno Spotify non disponibile. Chiudi questa pagina e riapri l’app.',
};

export function showReturnFailure(place: Element, from: keyof typeof returnFailures): void {
  showAlert(place, returnFailures[from]);
}

export function showStartFailure(place: Element): void {
  // The page brings it, for a start of which nothing arrives.
  const retry = document.querySelector<HTMLButtonElement>('.ql-start-retry')!;
  showAlert(
    place,
    'Impossibile avviare l’app. Verifica la configurazione e riprova.',
    'Avvio non disponibile',
  );
  retry.textContent = 'Riprova';
  retry.hidden = false;
  place.append(retry);
}
