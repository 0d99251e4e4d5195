/** Works something out once for each object: for those that long lists show again and again, and that never change. */
export function onceFor<Subject extends object, Result>(work: (subject: Subject) => Result) {
  const results = new WeakMap<Subject, { result: Result }>();
  return (subject: Subject): Result => {
    const known = results.get(subject) ?? { result: work(subject) };
    results.set(subject, known);
    return known.result;
  };
}
