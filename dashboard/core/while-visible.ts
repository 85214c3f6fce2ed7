// A regular job that has nothing to do on a hidden page. Its timer stops there too: behind a game every wake-up counts.

export function repeatWhileVisible(job: () => void, everyMs: number) {
  let timer: ReturnType<typeof setInterval> | undefined;
  const sync = () => {
    clearInterval(timer);
    if (!document.hidden) timer = setInterval(job, everyMs);
  };
  document.addEventListener('visibilitychange', sync);
  sync();
}
