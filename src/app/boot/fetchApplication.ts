/**
 * Lets the browser fetch the application's code without running it. The built page lists it, and
 * leaves it to the start where somebody is signed in: their first posts need the line first.
 */
export function fetchApplication(): void {
  const list = document.querySelector<HTMLTemplateElement>('template#application-code');
  if (list) document.head.append(list.content);
}
