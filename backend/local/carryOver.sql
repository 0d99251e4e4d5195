-- Removes references to rows that no longer exist. Where a deletion sets a reference to null, so does this. Otherwise the
-- row that refers is deleted. Tells how many rows this changes.
create function pg_temp.drop_orphans() returns setof text language plpgsql as $$
declare
  reference record;
  found_now integer;
  found_this_time integer;
begin
  loop
    found_this_time := 0;
    for reference in
      select conrelid::regclass as child, confrelid::regclass as parent,
        coalesce(
          case confdeltype when 'n' then 'update %s child set ' ||
            string_agg(format('%I = null', own.attname), ', ') filter (where not own.attnotnull) end,
          'delete from %s child') as deed,
        string_agg(format('child.%I is not null', own.attname), ' and ') as is_set,
        string_agg(format('child.%I = parent.%I', own.attname, other.attname), ' and ') as matches
      from pg_constraint, unnest(conkey, confkey) as pair (own_number, other_number)
      join pg_attribute own on own.attnum = own_number join pg_attribute other on other.attnum = other_number
      where contype = 'f' and own.attrelid = conrelid and other.attrelid = confrelid
      group by pg_constraint.oid, conrelid, confrelid, confdeltype
    loop
      execute format(reference.deed, reference.child) || format(' where %s and not exists (select from %s parent where %s)',
        reference.is_set, reference.parent, reference.matches);
      get diagnostics found_now = row_count;
      found_this_time := found_this_time + found_now;
      if found_now > 0 then
        return next format('%s rows of %s: what they refer to in %s no longer exists', found_now, reference.child, reference.parent);
      end if;
    end loop;
    exit when found_this_time = 0;
  end loop;
end $$;

-- Moves each counter past the numbers that rows already have, so that no number is given twice. Numbers from the counter's
-- limit on don't matter, as it never gets there.
create function pg_temp.count_on() returns void language plpgsql as $$
declare
  counted record;
begin
  for counted in
    select attrelid::regclass as rows, attname as number, counter, seqmax as last
    from pg_attribute, pg_get_serial_sequence(attrelid::regclass::text, attname) counter
    join pg_sequence on seqrelid = counter::regclass
    where atttypid in ('int2'::regtype, 'int4'::regtype, 'int8'::regtype)
  loop
    execute format('select setval(%L, max(row.%I)) from %s row, %1$s counter where row.%2$I < %4$s
      group by counter.last_value having max(row.%2$I) >= counter.last_value',
      counted.counter, counted.number, counted.rows, counted.last);
  end loop;
end $$;
