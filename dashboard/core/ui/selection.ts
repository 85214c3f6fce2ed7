// Ctrl+A would paint the whole page blue. Text marked by mouse, or in a field, can be copied all the same.
export const keepPageUnmarked = () =>
  document.addEventListener('selectstart', event => event.target === document.body && event.preventDefault());
