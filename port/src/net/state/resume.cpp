#include "net/state/resume.h"

// What a caller may expect to find unchanged lies on its stack, so it is saved and put back with it. The unwinding
// notes let exceptions and debuggers pass through.
asm(R"(
    .pushsection .text
    .globl Resume_Mark
    .type Resume_Mark, @function
Resume_Mark:
    .cfi_startproc
    push %rbp
    .cfi_def_cfa_offset 16
    .cfi_offset %rbp, -16
    mov %rsp, %rbp
    .cfi_def_cfa_register %rbp
    push %rbx
    .cfi_offset %rbx, -24
    push %r12
    .cfi_offset %r12, -32
    push %r13
    .cfi_offset %r13, -40
    push %r14
    .cfi_offset %r14, -48
    push %r15
    .cfi_offset %r15, -56
    push %rbp
    mov %rsp, (%rdx)
    mov %rdi, %rax
    mov %rsi, %rdi
    call *%rax
    xor %eax, %eax
.LReturn:
    pop %rbp
    pop %r15
    pop %r14
    pop %r13
    pop %r12
    pop %rbx
    pop %rbp
    .cfi_def_cfa %rsp, 8
    ret
    .cfi_endproc
    .size Resume_Mark, . - Resume_Mark

    .globl Resume_At
    .type Resume_At, @function
Resume_At:
    mov %rdi, %rsp
    mov $1, %eax
    jmp .LReturn
    .size Resume_At, . - Resume_At
    .popsection
)");
